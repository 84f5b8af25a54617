/*
 * Draws a card with an icon, a number written out by inFigures and its title beneath; a basis of
 * 45% that may grow lets two share a row.
 */
import { inFigures } from '#/lib/text'
import { Card } from '#/ui/Card'
import type { IconName } from '#/ui/iconProps'
import { RowIcon } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'

interface Props {
  icon: IconName
  tone?: ToneName
  title: string
  /**
   * Handed over as a plain number, since the card does the formatting itself.
   */
  value: number
}

/** One number that staff follow; two stand side by side. */
export const Figure = ({ icon, tone = 'primary', title, value }: Props) => (
  <Card style={{ flexGrow: 1, flexBasis: '45%', alignItems: 'center', gap: space.s }}>
    <RowIcon icon={icon} tone={tone} />
    <Text variant="title" level={null}>
      {inFigures(value)}
    </Text>
    <Text variant="small" color="secondary" align="center">
      {title}
    </Text>
  </Card>
)
