/**
 * The landing screen is drawn into the page when the app is built (scripts/landing), so that visitors can read it
 * while the app is on its way. The drawing lies above the app until the screen itself stands there, looking the same.
 */
const drawing = () => document.getElementById('landing')

/** True also while the drawing is being made: it shows the screen after its entrance. */
export const isLandingDrawn = () => typeof document === 'undefined' || drawing() !== null

/** Takes the drawing away. The screen goes on where the visitor has scrolled to, and learns which button was pressed. */
export function replaceDrawing(scroller?: HTMLElement | null): { pressed?: string | undefined } {
  const drawn = drawing()
  if (!drawn) return {}
  const scrolled = Array.from(drawn.querySelectorAll('div')).find(one => one.scrollTop > 0)
  if (scroller && scrolled) scroller.scrollTop = scrolled.scrollTop
  drawn.remove()
  return { pressed: drawn.dataset.pressed }
}
