export { AdminPostsReviewScreen as default } from '#/features/admin/publishing/PublicationsReview'
