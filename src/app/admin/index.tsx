export { AdminDashboardScreen as default } from '#/features/admin/AdminDashboardScreen'
