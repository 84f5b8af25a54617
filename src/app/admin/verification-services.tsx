export { VerificationServicesScreen as default } from '#/features/verification/VerificationServicesScreen'
