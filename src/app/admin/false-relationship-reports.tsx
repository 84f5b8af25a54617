export { AdminFalseRelationshipReportsScreen as default } from '#/features/admin/AdminFalseRelationshipReportsScreen'
