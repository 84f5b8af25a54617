export { AdminProfessionalRolesScreen as default } from '#/features/admin/professionals/AdminProfessionalRolesScreen'
