export { EmailVerificationScreen as default } from '#/features/verification/EmailVerificationScreen'
