export { AnniversaryScreen as default } from '#/features/verification/AnniversaryScreen'
