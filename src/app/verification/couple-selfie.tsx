export { CoupleSelfieVerificationScreen as default } from '#/features/verification/CoupleSelfieVerificationScreen'
