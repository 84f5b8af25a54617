import type { RelationshipType } from '#/state/records'

/** In the order in which they are offered. */
export const relationshipTypes: { value: RelationshipType; title: string }[] = [
  { value: 'married', title: 'Married' },
  { value: 'engaged', title: 'Engaged' },
  { value: 'serious', title: 'Serious Relationship' },
  { value: 'dating', title: 'Dating' },
]

/** A type that nobody knows is shown as it is stored. */
export const relationshipLabel = (type: string) =>
  relationshipTypes.find(({ value }) => value === type)?.title ?? type
