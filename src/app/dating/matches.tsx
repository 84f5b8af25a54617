export { MatchesScreen as default } from '#/features/dating/MatchesScreen'
