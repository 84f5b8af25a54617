export { AdminProfessionalReviewsScreen as default } from '#/features/admin/professionals/AdminProfessionalReviewsScreen'
