export { ProfessionalBookingsScreen as default } from '#/features/bookings/ProfessionalBookingsScreen'
