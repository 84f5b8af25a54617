export { ProfileSetupScreen as default } from '#/features/dating/ProfileSetupScreen'
