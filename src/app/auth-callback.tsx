export { AuthCallbackScreen as default } from '#/features/shell/AuthCallbackScreen'
