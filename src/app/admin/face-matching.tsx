export { FaceMatchingProvidersScreen as default } from '#/features/admin/search/FaceMatchingProvidersScreen'
