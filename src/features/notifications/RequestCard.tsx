import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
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
  /** Who asks, and for what. */
  name: string
  asks: string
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
export function RequestCard({ icon, title, name, asks, createdAt, answers }: Props) {
  const { tones } = useTheme()
  const [given, setGiven] = useState<string>()

  const answer = async (title: string, give: Answer['give']) => {
    setGiven(title)
    await give()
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
            <Text variant="strong">{name}</Text> {asks}
          </Text>
          <Text variant="caption" color="secondary">
            {when(createdAt)}
          </Text>
        </View>
      </View>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        {answers.map(({ give, ...button }) => (
          <Button
            key={button.title}
            {...button}
            loading={given === button.title}
            disabled={given !== undefined}
            onPress={() => answer(button.title, give)}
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
