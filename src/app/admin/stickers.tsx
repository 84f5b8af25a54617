export { AdminStickersScreen as default } from '#/features/admin/stories/AdminStickersScreen'
