import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { relationshipLabel } from '#/features/registry/relationshipTypes'
import { Button, type ButtonProps } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

interface Answer extends Pick<ButtonProps, 'title' | 'icon' | 'variant'> {
  give: () => Promise<unknown>
}

interface Props {
  icon: IconName
  title: string
  /** Who asks, and for what: the relationship's type follows. */
  name: string
  asks: string
  type: string
  createdAt: string
  answers: Answer[]
}

const when = (time: string) =>
  new Date(time).toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

/** Somebody waits for the member's answer. One answer at a time. */
export function RequestCard({ icon, title, name, asks, type, createdAt, answers }: Props) {
  const { tones } = useTheme()
  const [given, setGiven] = useState<string>()

  const give = async (answer: Answer) => {
    setGiven(answer.title)
    await answer.give()
    setGiven(undefined)
  }

  return (
    <Card>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <RoundIcon>
          <Icon name={icon} size={24} color={tones.danger.text} />
        </RoundIcon>
        <View style={{ flex: 1, gap: space.xs }}>
          <Text variant="heading">{title}</Text>
          <Text>
            <Text variant="strong">{name}</Text> {asks} {relationshipLabel(type).toLowerCase()}
          </Text>
          <Text variant="caption" color="secondary">
            {when(createdAt)}
          </Text>
        </View>
      </View>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        {answers.map(answer => (
          <Button
            key={answer.title}
            {...answer}
            loading={given === answer.title}
            disabled={given !== undefined}
            onPress={() => give(answer)}
            style={{ flex: 1 }}
          />
        ))}
      </View>
    </Card>
  )
}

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
