/*
 * Turns a status into a coloured badge with an icon and its name in capitals.
 */
import { inWords } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'

/**
 * Statuses not listed, such as 'under_review', fall back to the neutral tone and the clock icon.
 */
const looks = new Map<string, { tone: ToneName; icon: IconName }>([
  ['approved', { tone: 'success', icon: 'checkmark-circle-outline' }],
  ['pending', { tone: 'warning', icon: 'time-outline' }],
  ['rejected', { tone: 'danger', icon: 'close-circle-outline' }],
  ['suspended', { tone: 'danger', icon: 'close-circle-outline' }],
])

export const StatusBadge = ({ status }: { status: string }) => (
  <Badge
    {...(looks.get(status) ?? { tone: 'neutral', icon: 'time-outline' })}
    title={inWords(status).toUpperCase()}
  />
)
