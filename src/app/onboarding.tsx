export { OnboardingScreen as default } from '#/features/session/OnboardingScreen'
