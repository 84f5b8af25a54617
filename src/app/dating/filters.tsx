export { DatingFiltersScreen as default } from '#/features/dating/DatingFiltersScreen'
