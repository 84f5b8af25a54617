export { AdminDisputesScreen as default } from '#/features/admin/AdminDisputesScreen'
