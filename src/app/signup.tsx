export { SignupRedirect as default } from '#/features/session/authAliases'
