export { UserProfileScreen as default } from '#/features/profiles/UserProfileScreen'
