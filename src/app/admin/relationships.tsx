export { AdminRelationshipsScreen as default } from '#/features/admin/registry/AdminRelationshipsScreen'
