export { EditDateRequestScreen as default } from '#/features/dating/EditDateRequestScreen'
