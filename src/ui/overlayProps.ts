import type { ReactNode } from 'react'

export interface OverlayProps {
  /** What it is, for screen readers. */
  label: string
  /** The back button, Escape, a tap beside the content. Without it the overlay stays until its owner removes it. */
  onClose?: (() => void) | undefined
  /** In a browser: what Enter does while no button or field has the focus. */
  onEnter?: (() => void) | undefined
  /** Where the content stands. */
  place?: 'centre' | 'bottom'
  /** In a browser, "back" closes it. */
  closesOnBack?: boolean
  /** Somebody types on at a keyboard, though the overlay has taken the focus. Whoever closes it at once loses no letter. */
  onTypeOn?: (() => void) | undefined
  /** Interrupts with something that must be answered. */
  urgent?: boolean
  children: ReactNode
}

/** Nobody has read yet what opened such a moment ago: the press was meant for what stood there before. */
export const isTooSoon = (openedAt: number) => Date.now() - openedAt < 400
