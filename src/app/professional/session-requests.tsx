export { ProfessionalSessionRequestsScreen as default } from '#/features/live-help/ProfessionalSessionRequestsScreen'
