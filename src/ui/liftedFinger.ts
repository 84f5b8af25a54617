/**
 * What opens while a finger is still down, as when a message is held, would take its lifting for a tap on whatever has
 * come to lie under it. Ignores that one; a finger that comes down later counts. Returns what ends it early.
 */
export function ignoreLiftedFinger() {
  const ignore = (event: TouchEvent) => {
    // The browser makes no click of it then.
    if (event.cancelable) event.preventDefault()
    stop()
  }
  const stop = () => {
    window.removeEventListener('touchend', ignore, true)
    window.removeEventListener('touchstart', stop, true)
  }
  window.addEventListener('touchend', ignore, { capture: true, passive: false })
  window.addEventListener('touchstart', stop, true)
  return stop
}
