export { AdminPaymentVerificationsScreen as default } from '#/features/admin/ads/AdminPaymentVerificationsScreen'
