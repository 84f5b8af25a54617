export { CreateDateRequestScreen as default } from '#/features/dating/CreateDateRequestScreen'
