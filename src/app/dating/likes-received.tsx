export { LikesReceivedScreen as default } from '#/features/dating/LikesReceivedScreen'
