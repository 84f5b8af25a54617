export { WarningTemplatesManagementScreen as default } from '#/features/admin/moderation/WarningTemplatesManagementScreen'
