import { useState } from 'react'
import { View } from 'react-native'
import { Button, type ButtonProps } from '#/ui/Button'
import { space } from '#/ui/metrics'

export interface Decision extends Pick<ButtonProps, 'title' | 'tone' | 'variant' | 'disabled'> {
  take: () => Promise<unknown>
}

interface Props {
  /** What is decided about, for screen readers. */
  about: string
  decisions: Decision[]
}

/** The buttons under something that staff decide about. One decision at a time. */
export function Decisions({ about, decisions }: Props) {
  const [taken, setTaken] = useState<string>()
  const press = async ({ title, take }: Decision) => {
    setTaken(title)
    await take()
    setTaken(undefined)
  }
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space.s }}>
      {decisions.map(decision => (
        <Button
          key={decision.title}
          title={decision.title}
          accessibilityLabel={`${decision.title}: ${about}`}
          size="small"
          variant={decision.variant ?? 'tinted'}
          tone={decision.tone}
          loading={taken === decision.title}
          disabled={decision.disabled || taken !== undefined}
          onPress={() => press(decision)}
          // Narrow sides, so that they share one row also on a phone.
          style={{ flexGrow: decision.variant === 'plain' ? 0 : 1, paddingHorizontal: space.s }}
        />
      ))}
    </View>
  )
}
