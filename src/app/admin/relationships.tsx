export { AdminRelationshipsScreen as default } from '#/features/admin/AdminRelationshipsScreen'
