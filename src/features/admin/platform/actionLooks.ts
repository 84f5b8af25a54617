/*
 * Picks an icon and a tone for a logged action by case-sensitive substring search, with a neutral
 * look when no word matches.
 */
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'

// The first word that an action contains decides.

const icons: [string, IconName][] = [
  ['create', 'pencil'],
  ['delete', 'trash-outline'],
  ['update', 'pencil'],
  ['login', 'person-outline'],
]
export const getActionIcon = (action: string): IconName =>
  icons.find(([word]) => action.includes(word))?.[1] ?? 'shield-outline'

/**
 * List order decides, not the position in the text: "create_delete" is toned as danger here, yet
 * takes the icon of "create".
 */
const tones: [string, ToneName][] = [
  ['delete', 'danger'],
  ['create', 'success'],
  ['update', 'primary'],
]
export const getActionColor = (action: string): ToneName =>
  tones.find(([word]) => action.includes(word))?.[1] ?? 'neutral'
