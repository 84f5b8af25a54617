/*
 * Turns a stored profile into what the form holds, and that back into columns to write. Lists of
 * keys, grouped by the kind of value, drive both directions and give the draft its types. draftOf
 * fills gaps with defaults, and fieldsOf decides what an emptied field is stored as.
 */
import type { Json } from '#/lib/database.types'
import { wholeNumber } from '#/lib/numbers'
import type { DatingFields, OwnDatingProfile, Prompt } from './datingProfiles'

const texts = [
  'bio',
  'location_city',
  'headline',
  'what_im_looking_for',
  'what_makes_me_different',
  'local_food',
  'local_slang',
  'local_spot',
  'work',
] as const
const choices = [
  'mood',
  'weekend_style',
  'intention_tag',
  'kids',
  'smoke',
  'drink',
  'gender',
  'looking_for',
] as const
const numbers = ['age', 'age_range_min', 'age_range_max', 'max_distance_km'] as const
const lists = ['relationship_goals', 'interests', 'values'] as const

type TextField = (typeof texts)[number]
type ChoiceField = (typeof choices)[number]
type NumberField = (typeof numbers)[number]
type ListField = (typeof lists)[number]

/** What the form holds. Numbers are held as typed. */
export type ProfileDraft = Record<TextField | NumberField, string> &
  Record<ChoiceField, string | null> &
  Record<ListField, string[]> & { prompts: Prompt[]; respect_first_badge: boolean }

/**
 * Shown where the column is null, so a lower age that was cleared and stored as null reads '18'
 * when the form is next filled.
 */
const usual = { age: '', age_range_min: '18', age_range_max: '99', max_distance_km: '50' }

/**
 * Object.fromEntries forgets which keys it was given; the cast holds because each key gets a
 * value.
 */
const each = <Key extends string, Value>(keys: readonly Key[], value: (key: Key) => Value) =>
  Object.fromEntries(keys.map(key => [key, value(key)])) as Record<Key, Value>

export const draftOf = (profile: OwnDatingProfile | null): ProfileDraft => ({
  ...each(texts, key => profile?.[key] ?? ''),
  ...each(choices, key => profile?.[key] ?? (key === 'looking_for' ? 'everyone' : null)),
  ...each(numbers, key => profile?.[key]?.toString() ?? usual[key]),
  ...each(lists, key => profile?.[key] ?? []),
  prompts: profile?.prompts ?? [],
  respect_first_badge: profile?.respect_first_badge ?? false,
})

/** What is stored of a draft: everything in it, so that what was cleared is cleared there too. */
export function fieldsOf(
  draft: ProfileDraft,
  stored: Pick<OwnDatingProfile, 'location_city'> | null,
): DatingFields {
  // Compared without outer spaces: 'Harare ' over a stored 'Harare' leaves the country out of the
  // write, while 'Lusaka' sets it to null.
  const city = draft.location_city.trim()
  // Later entries win, so the special cases must follow the spreads: `bio` is stored as typed,
  // even when blank.
  return {
    ...each(texts, key => draft[key].trim() || null),
    ...each(choices, key => draft[key]),
    ...each(numbers, key => wholeNumber(draft[key])),
    ...each(lists, key => draft[key]),
    bio: draft.bio,
    values: draft.values.length ? draft.values : null,
    prompts: draft.prompts.length ? (draft.prompts as unknown as Json) : null,
    respect_first_badge: draft.respect_first_badge,
    // The country belongs to the city that was stored with it.
    ...(city !== (stored?.location_city ?? '') && { location_country: null }),
  }
}
