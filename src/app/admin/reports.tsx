export { AdminReportsScreen as default } from '#/features/admin/moderation/AdminReportsScreen'
