export { AdminFalseRelationshipReportsScreen as default } from '#/features/admin/registry/AdminFalseRelationshipReportsScreen'
