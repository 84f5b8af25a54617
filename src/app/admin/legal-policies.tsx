export { AdminLegalPoliciesScreen as default } from '#/features/admin/AdminLegalPoliciesScreen'
