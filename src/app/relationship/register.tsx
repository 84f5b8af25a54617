export { RegisterRelationshipScreen as default } from '#/features/registry/RegisterRelationshipScreen'
