export { FaceMatchingProvidersScreen as default } from '#/features/admin/FaceMatchingProvidersScreen'
