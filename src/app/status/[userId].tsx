export { StatusViewerScreen as default } from '#/features/stories/StatusViewerScreen'
