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

/** "serious relationship", "engaged relationship". */
export const relationshipInWords = (type: string) =>
  relationshipLabel(type)
    .toLowerCase()
    .replace(/( relationship)?$/, ' relationship')

/** "a serious relationship", "an engaged relationship". */
export function aRelationship(type: string) {
  const words = relationshipInWords(type)
  return `${/^[aeiou]/.test(words) ? 'an' : 'a'} ${words}`
}
