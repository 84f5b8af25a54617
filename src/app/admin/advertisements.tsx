export { AdminAdvertisementsScreen as default } from '#/features/admin/ads/AdminAdvertisementsScreen'
