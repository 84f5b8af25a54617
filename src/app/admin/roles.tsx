export { AdminRolesScreen as default } from '#/features/admin/members/AdminRolesScreen'
