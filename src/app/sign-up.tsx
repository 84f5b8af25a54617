export { SignUpRedirect as default } from '#/features/session/authAliases'
