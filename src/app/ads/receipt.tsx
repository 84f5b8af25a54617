export { AdReceiptScreen as default } from '#/features/ads/AdReceiptScreen'
