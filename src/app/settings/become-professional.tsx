export { BecomeProfessionalScreen as default } from '#/features/professionals/BecomeProfessionalScreen'
