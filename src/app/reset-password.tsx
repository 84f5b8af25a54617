export { ResetPasswordScreen as default } from '#/features/session/ResetPasswordScreen'
