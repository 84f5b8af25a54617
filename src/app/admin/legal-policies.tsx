export { AdminLegalPoliciesScreen as default } from '#/features/admin/legal/AdminLegalPoliciesScreen'
