export { AdminAnalyticsScreen as default } from '#/features/admin/platform/AdminAnalyticsScreen'
