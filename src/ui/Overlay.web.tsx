import {
  type KeyboardEvent,
  type MouseEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { openLayer } from './backLayer'
import { ignoreLiftedFinger } from './liftedFinger'
import { isTooSoon, type OverlayProps } from './overlayProps'
import { useTheme } from './theme'

/**
 * The browser's own modal dialog: it stands above everything, keeps the focus inside, and gives it back. Only what
 * Escape does is ours, since the owner may refuse to close.
 */
export function Overlay({
  label,
  onClose,
  onEnter,
  place = 'centre',
  urgent = false,
  closesOnBack = false,
  onTypeOn,
  children,
}: OverlayProps) {
  const { colors } = useTheme()
  const dialog = useRef<HTMLDialogElement>(null)
  const [openedAt] = useState(Date.now)
  const wasPressed = useRef(false)

  useLayoutEffect(() => {
    const shown = dialog.current
    if (!shown) return
    shown.showModal()
    shown.focus()
    const stopIgnoring = ignoreLiftedFinger()
    return () => {
      stopIgnoring()
      shown.close()
    }
  }, [])

  const close = useEffectEvent(() => onClose?.())
  useEffect(() => {
    if (closesOnBack) return openLayer(() => close())
  }, [closesOnBack])

  const pressKey = (event: KeyboardEvent) => {
    // Keys pressed in here are none of the screen's below.
    event.stopPropagation()
    // Not the key that opened this and is still held, nor one pressed on a button or in a field.
    if (event.key === 'Enter' && !event.repeat && event.target === dialog.current && !isTooSoon(openedAt)) {
      event.preventDefault()
      onEnter?.()
    }
    const isLetter = /^[^\s]$/u.test(event.key) && !event.ctrlKey && !event.metaKey && !event.altKey
    // The focus goes back to where it was, and the letter with it.
    if (isLetter) onTypeOn?.()
    if (event.key !== 'Escape') return
    event.preventDefault()
    onClose?.()
  }
  const cancel = (event: SyntheticEvent) => {
    event.preventDefault()
    onClose?.()
  }

  /** The second half of a double click isn't meant for what the first half opened. */
  const ignoreSecondHalf = (event: MouseEvent) => {
    if (event.detail <= 1) wasPressed.current = true
    else if (!wasPressed.current) {
      event.preventDefault()
      event.stopPropagation()
    }
  }

  return (
    <dialog
      ref={dialog}
      className={`overlay overlay-${place}`}
      role={urgent ? 'alertdialog' : undefined}
      aria-label={label}
      tabIndex={-1}
      onKeyDown={pressKey}
      onCancel={cancel}
      onClickCapture={ignoreSecondHalf}
      onClick={event => event.stopPropagation()}
      style={{ background: colors.background.overlay }}
    >
      {/* biome-ignore lint/a11y: a shortcut for the mouse; Escape and the buttons do the same */}
      <div className="overlay-outside" onClick={() => isTooSoon(openedAt) || onClose?.()} />
      {children}
    </dialog>
  )
}
