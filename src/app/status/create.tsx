export { CreateStatusScreen as default } from '#/features/stories/CreateStatusScreen'
