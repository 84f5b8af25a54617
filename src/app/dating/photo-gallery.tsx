export { PhotoGalleryScreen as default } from '#/features/dating/PhotoGalleryScreen'
