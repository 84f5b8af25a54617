/*
 * Draws a label with an information button beside it and, while isOpen is true, a notice with the
 * help below; the caller owns that state and changes it in onToggle.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

interface Props {
  /** What is asked for; the button that opens the tip stands beside it. */
  label: string
  /**
   * Names the button and also heads the notice that it opens.
   */
  title: string
  isOpen: boolean
  onToggle: () => void
  children: ReactNode
}

/** A question with help that opens on demand. */
export function Tip({ label, title, isOpen, onToggle, children }: Props) {
  const { tones } = useTheme()
  return (
    <View style={{ gap: space.s }}>
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        <Text variant="strong" style={{ flex: 1 }}>
          {label}
        </Text>
        <IconButton
          icon={isOpen ? 'information-circle' : 'information-circle-outline'}
          label={title}
          color={tones.primary.text}
          onPress={onToggle}
        />
      </View>
      {isOpen && <Notice title={title}>{children}</Notice>}
    </View>
  )
}

/**
 * Each line is its own React key, so the lines of one list must differ from one another.
 */
export const TipLines = ({ lines }: { lines: string[] }) =>
  lines.map(line => (
    <Text key={line} variant="small">
      • {line}
    </Text>
  ))
