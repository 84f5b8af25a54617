export { AdminDatingDateOptionsScreen as default } from '#/features/admin/dating/AdminDatingDateOptionsScreen'
