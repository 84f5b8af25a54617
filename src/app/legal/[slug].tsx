export { LegalPage as default } from '#/features/legal/LegalPage'
