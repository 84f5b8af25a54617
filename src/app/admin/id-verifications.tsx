export { IdVerificationsScreen as default } from '#/features/admin/verification/IdVerificationsScreen'
