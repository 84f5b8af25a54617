export { PostDeepLinkScreen as default } from '#/features/feed/PostDeepLinkScreen'
