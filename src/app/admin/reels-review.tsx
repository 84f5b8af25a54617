export { AdminReelsReviewScreen as default } from '#/features/admin/publishing/PublicationsReview'
