export { BlockedUsersScreen as default } from '#/features/settings/BlockedUsersScreen'
