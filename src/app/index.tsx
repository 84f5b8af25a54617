export { LandingScreen as default } from '#/features/session/LandingScreen'
