export { UserProfileScreen as default } from '#/features/dating/UserProfileScreen'
