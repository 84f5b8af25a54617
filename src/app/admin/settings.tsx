export { AdminSettingsScreen as default } from '#/features/admin/settings/AdminSettingsScreen'
