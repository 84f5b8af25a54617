export { ProfilePreviewScreen as default } from '#/features/dating/ProfilePreviewScreen'
