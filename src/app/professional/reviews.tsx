export { ProfessionalReviewsScreen as default } from '#/features/professionals/ProfessionalReviewsScreen'
