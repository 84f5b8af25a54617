import type { PrivacyLevel } from './story'

/** Whom members can choose to see a story. */
export const audiences: {
  level: PrivacyLevel
  title: string
  emoji: string
  /** While the story is made. */
  line: string
  /** Once it is told. */
  ownerLine: string
}[] = [
  {
    level: 'public',
    title: 'Public',
    emoji: '🌐',
    line: 'Anyone on Tethervow or Messages',
    ownerLine: 'Anyone can see your story',
  },
  {
    level: 'friends',
    title: 'Friends',
    emoji: '👥',
    line: 'Only your friends',
    ownerLine: 'Only your friends can see your story',
  },
  {
    level: 'followers',
    title: 'Followers',
    emoji: '👤',
    line: 'Only your followers',
    ownerLine: 'Only your followers can see your story',
  },
  {
    level: 'only_me',
    title: 'Only Me',
    emoji: '🔒',
    line: 'Just you',
    ownerLine: 'Only you can see your story',
  },
]
