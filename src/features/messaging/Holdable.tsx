import type { ReactNode } from 'react'
import { Pressable, type StyleProp, type ViewStyle } from 'react-native'

export interface HoldableProps {
  /** How the message begins, so that a screen reader tells the buttons of several apart. */
  about: string
  /** Deletes, after asking. Without it there is nothing to hold for. */
  onDelete?: (() => void) | undefined
  /** Something in it can be pressed by itself. */
  hasParts: boolean
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** A message that is held to delete it. */
export const Holdable = ({ onDelete, hasParts, style, children }: HoldableProps) => (
  <Pressable
    accessible={!hasParts}
    accessibilityHint={onDelete && 'Hold to delete'}
    onLongPress={onDelete}
    style={style}
  >
    {children}
  </Pressable>
)
