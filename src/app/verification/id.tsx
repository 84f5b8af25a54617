export { IdVerificationScreen as default } from '#/features/verification/IdVerificationScreen'
