export { HomeScreen as default } from '#/features/registry/HomeScreen'
