import { asSentence } from '#/lib/text'

/** What members can be restricted from, as staff choose it. */
export const features = [
  { key: 'posts', title: 'Posts', text: 'Cannot create or edit posts' },
  { key: 'comments', title: 'Comments', text: 'Cannot create or edit comments' },
  { key: 'reels', title: 'Reels', text: 'Cannot create or edit reels' },
  { key: 'reel_comments', title: 'Reel Comments', text: 'Cannot comment on reels' },
  { key: 'messages', title: 'Messages', text: 'Cannot send messages' },
]

/** "reel_comments" is "Reel comments". */
export const nameOfFeature = (key: string) => (key === 'all' ? 'All Features' : asSentence(key))
