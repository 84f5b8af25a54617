export { DatingDashboardScreen as default } from '#/features/dating/DatingDashboardScreen'
