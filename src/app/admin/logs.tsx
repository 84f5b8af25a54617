export { AdminLogsScreen as default } from '#/features/admin/platform/AdminLogsScreen'
