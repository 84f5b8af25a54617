export { PhoneVerificationScreen as default } from '#/features/verification/PhoneVerificationScreen'
