import {
  type KeyboardEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react'
import { openLayer } from './backLayer'
import { ignoreLiftedFinger } from './liftedFinger'
import type { OverlayProps } from './Overlay'
import { useTheme } from './theme'

/**
 * The browser's own modal dialog: it stands above everything, keeps the focus inside, and gives it back. Only what
 * Escape does is ours, since the owner may refuse to close.
 */
export function Overlay({
  label,
  onClose,
  place = 'centre',
  urgent = false,
  closesOnBack = false,
  children,
}: OverlayProps) {
  const { colors } = useTheme()
  const dialog = useRef<HTMLDialogElement>(null)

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
    if (event.key !== 'Escape') return
    event.preventDefault()
    onClose?.()
  }
  const cancel = (event: SyntheticEvent) => {
    event.preventDefault()
    onClose?.()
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
      onClick={event => event.stopPropagation()}
      style={{ background: colors.background.overlay }}
    >
      {/* biome-ignore lint/a11y: a shortcut for the mouse; Escape and the buttons do the same */}
      <div className="overlay-outside" onClick={onClose} />
      {children}
    </dialog>
  )
}
