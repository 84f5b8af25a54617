export { DateRequestsScreen as default } from '#/features/dating/DateRequestsScreen'
