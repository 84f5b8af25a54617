/*
 * Lays out a request as a card: a round icon beside the title, the sentence that says who asks for
 * what, and the time, then a note and the answer buttons. It keeps no state and decides nothing
 * about the request; the caller supplies the wording and the answers with their handlers.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { monthDayAndTime } from '#/lib/dates'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { type Answer, Answers } from './Answers'

interface Props {
  icon: IconName
  title: string
  /** Who asks, and for what. */
  name: string
  /**
   * Printed after the name and a space, so it has to begin with the verb, as in 'wants to end
   * your'.
   */
  asks: string
  createdAt: string
  /** What comes of answering, or of not doing so. */
  note: string
  answers: Answer[]
}

/** Somebody waits for the member's answer. */
export function RequestCard({ icon, title, name, asks, createdAt, note, answers }: Props) {
  const { tones } = useTheme()

  return (
    <Card>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <RoundIcon>
          <Icon name={icon} size={24} color={tones.danger.text} />
        </RoundIcon>
        <View style={{ flex: 1, gap: space.xs }}>
          <Text variant="heading">{title}</Text>
          <Text>
            <Text variant="strong">{name}</Text> {asks}
          </Text>
          <Text variant="caption" color="secondary">
            {monthDayAndTime(createdAt)}
          </Text>
        </View>
      </View>
      <Text variant="small" color="secondary">
        {note}
      </Text>
      <Answers answers={answers} />
    </Card>
  )
}

/**
 * A circle of 48 around an icon of 24, which leaves 12 on each side.
 */
function RoundIcon({ children }: { children: ReactNode }) {
  const { tones } = useTheme()
  return (
    <View
      style={{
        width: 48,
        height: 48,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: radius.round,
        backgroundColor: tones.danger.tint,
      }}
    >
      {children}
    </View>
  )
}
