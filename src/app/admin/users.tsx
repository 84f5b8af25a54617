export { AdminUsersScreen as default } from '#/features/admin/members/AdminUsersScreen'
