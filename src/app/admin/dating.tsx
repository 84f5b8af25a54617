export { AdminDatingScreen as default } from '#/features/admin/dating/AdminDatingScreen'
