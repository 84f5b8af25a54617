export { ProfessionalAvailabilityScreen as default } from '#/features/professionals/ProfessionalAvailabilityScreen'
