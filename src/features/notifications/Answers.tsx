/*
 * Renders a row of equally wide answer buttons and runs the one that is pressed. Until its promise
 * resolves, that button shows as loading and all of them are disabled, so two answers can't
 * overlap.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Button, type ButtonProps } from '#/ui/Button'
import { space } from '#/ui/metrics'

export interface Answer extends Pick<ButtonProps, 'title' | 'icon' | 'variant'> {
  /**
   * Should handle its own failures, since the buttons are released only after it resolves.
   */
  give: () => Promise<unknown>
}

/** What the member can say to somebody who waits. One answer at a time. */
export function Answers({ answers }: { answers: Answer[] }) {
  // Holds the title of the answer under way. Titles also serve as keys, so they must differ within
  // a row.
  const [given, setGiven] = useState<string>()
  const answer = async (title: string, give: Answer['give']) => {
    setGiven(title)
    await give()
    setGiven(undefined)
  }
  return (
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
  )
}
