export { VideoPlayerScreen as default } from '#/features/dating/VideoPlayerScreen'
