export { ReelDeepLinkScreen as default } from '#/features/reels/ReelDeepLinkScreen'
