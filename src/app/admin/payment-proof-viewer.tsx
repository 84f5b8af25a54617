export { PaymentProofViewerScreen as default } from '#/features/admin/ads/PaymentProofViewerScreen'
