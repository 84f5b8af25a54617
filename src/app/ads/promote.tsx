export { PromoteScreen as default } from '#/features/ads/PromoteScreen'
