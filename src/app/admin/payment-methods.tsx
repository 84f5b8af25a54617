export { AdminPaymentMethodsScreen as default } from '#/features/admin/ads/AdminPaymentMethodsScreen'
