export { AdminReelsReviewScreen as default } from '#/features/admin/PublicationsReview'
