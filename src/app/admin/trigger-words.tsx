export { TriggerWordsManagementScreen as default } from '#/features/admin/moderation/TriggerWordsManagementScreen'
