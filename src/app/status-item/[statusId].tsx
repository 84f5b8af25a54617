export { StatusDeepLinkScreen as default } from '#/features/stories/StatusDeepLinkScreen'
