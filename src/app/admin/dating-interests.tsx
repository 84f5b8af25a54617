export { AdminDatingInterestsScreen as default } from '#/features/admin/dating/AdminDatingInterestsScreen'
