export { AdminDisputesScreen as default } from '#/features/admin/registry/AdminDisputesScreen'
