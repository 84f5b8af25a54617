export { TwoFactorAuthScreen as default } from '#/features/settings/TwoFactorAuthScreen'
