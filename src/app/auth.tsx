export { AuthScreen as default } from '#/features/session/AuthScreen'
