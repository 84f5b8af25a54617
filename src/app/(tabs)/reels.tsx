export { ReelsScreen as default } from '#/features/reels/ReelsScreen'
