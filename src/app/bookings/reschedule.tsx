export { RescheduleBookingScreen as default } from '#/features/bookings/RescheduleBookingScreen'
