export { VerifyEmailScreen as default } from '#/features/session/VerifyEmailScreen'
