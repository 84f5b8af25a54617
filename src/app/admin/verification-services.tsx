export { VerificationServicesScreen as default } from '#/features/admin/verification/VerificationServicesScreen'
