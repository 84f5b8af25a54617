export { CreateBookingScreen as default } from '#/features/bookings/CreateBookingScreen'
