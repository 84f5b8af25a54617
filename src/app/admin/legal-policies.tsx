export { AdminLegalPoliciesScreen as default } from '#/features/legal/AdminLegalPoliciesScreen'
