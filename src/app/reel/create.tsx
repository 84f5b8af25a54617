export { CreateReelScreen as default } from '#/features/reels/CreateReelScreen'
