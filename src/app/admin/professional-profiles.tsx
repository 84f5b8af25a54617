export { AdminProfessionalProfilesScreen as default } from '#/features/admin/professionals/AdminProfessionalProfilesScreen'
