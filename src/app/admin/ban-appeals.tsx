export { AdminBanAppealsScreen as default } from '#/features/admin/moderation/AdminBanAppealsScreen'
