export { AdInvoicesScreen as default } from '#/features/ads/AdInvoicesScreen'
