export { IdVerificationsScreen as default } from '#/features/admin/IdVerificationsScreen'
