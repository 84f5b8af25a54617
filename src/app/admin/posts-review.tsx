export { AdminPostsReviewScreen as default } from '#/features/admin/PublicationsReview'
