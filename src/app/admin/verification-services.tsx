export { VerificationServicesScreen as default } from '#/features/admin/VerificationServicesScreen'
