/** What a dating profile can say of its member: the stored value, then what is read. */

const same = (...values: string[]) => values.map(value => ({ value, title: value }))

/**
 * These go through `same`, so the stored value is the very text that is read: 'Long-term' becomes
 * { value: 'Long-term', title: 'Long-term' }. Rewording an entry therefore changes what is stored
 * as well.
 */
export const goals = same('Long-term', 'Short-term', 'Friendship', 'Marriage', 'Casual')
export const values = same('Family', 'Faith', 'Growth', 'Honesty', 'Adventure')

/**
 * Value and title are apart here, so an emoji or wording can change while what is stored stays the
 * same.
 */
export const moods = [
  { value: 'chill', title: '😌 Chill' },
  { value: 'romantic', title: '❤️ Romantic' },
  { value: 'fun', title: '😂 Fun' },
  { value: 'serious', title: '🎯 Serious' },
  { value: 'adventurous', title: '🌍 Adventurous' },
]

export const weekendStyles = [
  { value: 'homebody', title: '🛋️ Homebody' },
  { value: 'out_with_friends', title: '🍔 Out with Friends' },
  { value: 'church_faith', title: '⛪ Church/Faith' },
  { value: 'side_hustling', title: '💻 Side Hustling' },
  { value: 'exploring', title: '🌄 Exploring' },
]

/**
 * The values are lower case, so 'friendship' here does not equal 'Friendship' in `goals`.
 */
export const intentions = [
  { value: 'friendship', title: 'Friendship' },
  { value: 'dating', title: 'Dating' },
  { value: 'serious', title: 'Serious' },
  { value: 'marriage', title: 'Marriage' },
]

/**
 * A title cannot be worked out from its value: `asSentence` would make "Dont want kids" of
 * 'dont_want_kids'.
 */
export const kids = [
  { value: 'have_kids', title: 'Have Kids' },
  { value: 'want_kids', title: 'Want Kids' },
  { value: 'dont_want_kids', title: "Don't Want" },
  { value: 'have_and_want_more', title: 'Have & Want More' },
  { value: 'not_sure', title: 'Not Sure' },
]

export const habits = [
  { value: 'yes', title: 'Yes' },
  { value: 'no', title: 'No' },
  { value: 'sometimes', title: 'Sometimes' },
  { value: 'prefer_not_to_say', title: 'Prefer not to say' },
]

export const genders = [
  { value: 'male', title: 'Male' },
  { value: 'female', title: 'Female' },
  { value: 'non_binary', title: 'Non-binary' },
  { value: 'prefer_not_to_say', title: 'Prefer not to say' },
]

/**
 * These values are not those of `genders`: 'men' has to be matched to 'male' explicitly.
 */
export const lookingFor = [
  { value: 'men', title: 'Men' },
  { value: 'women', title: 'Women' },
  { value: 'everyone', title: 'Everyone' },
]

/**
 * Plain strings without a separate value, so a reworded question is a different string.
 */
export const promptQuestions = [
  "What's your ideal first date?",
  "What's something you're passionate about?",
  'What makes you laugh?',
  "What's your favorite way to spend a weekend?",
  "What's a goal you're working towards?",
]
