export { AdminProfessionalAnalyticsScreen as default } from '#/features/admin/professionals/AdminProfessionalAnalyticsScreen'
