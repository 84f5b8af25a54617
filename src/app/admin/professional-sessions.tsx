export { AdminProfessionalSessionsScreen as default } from '#/features/admin/professionals/AdminProfessionalSessionsScreen'
