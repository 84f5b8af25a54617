export { SignInRedirect as default } from '#/features/session/authAliases'
