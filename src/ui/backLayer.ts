/**
 * A photo or sheet over the page has an entry of its own in the browser's history, so that "back" closes it and stays on
 * the page. The router's history asks here before it moves.
 */

interface Layer {
  close(): void
}

const NAVIGATION_MS = 50

const layers: Layer[] = []
/** The entry of a closed layer is being left: the page must not hear of it. */
let isLeaving = false
/** The page moved on while it was. */
let movedOn = false
let address = ''

/** Whether the browser stands on a layer's entry. */
export const isOnLayer = () => Boolean((window.history.state as { layer?: boolean } | null)?.layer)

const enter = () => window.history.pushState({ ...window.history.state, layer: true }, '')

function leave() {
  if (layers.length || !isOnLayer() || isLeaving) return
  isLeaving = true
  address = window.location.href
  window.history.back()
}

function arrive(event: PopStateEvent) {
  if (isLeaving) {
    event.stopImmediatePropagation()
    isLeaving = movedOn
    if (movedOn) window.history.forward()
    // The page may have changed its address under the layer.
    else if (!isOnLayer() && address) window.history.replaceState(window.history.state, '', address)
    movedOn = false
    address = ''
    return
  }
  const layer = layers.at(-1)
  if (!layer || isOnLayer()) return
  event.stopImmediatePropagation()
  layer.close()
  // Whatever still lies over the page needs its entry again.
  setTimeout(() => {
    if (layers.length && !isOnLayer()) enter()
  }, NAVIGATION_MS)
}

/** Puts a layer over the page. Returns a function that takes it away. */
export function openLayer(close: () => void) {
  const layer = { close }
  if (!layers.length) window.addEventListener('popstate', arrive, { capture: true })
  layers.push(layer)
  if (!isOnLayer()) enter()
  return () => {
    layers.splice(layers.indexOf(layer), 1)
    // What closes it may also lead to another page, which then takes its entry.
    setTimeout(leave, NAVIGATION_MS)
  }
}

/** For the router: writes the next page's entry, in place of a layer's if there is one. */
export function pushEntry(state: object, path: string) {
  if (isOnLayer()) window.history.replaceState(state, '', path)
  else window.history.pushState(state, '', path)
  if (isLeaving) movedOn = true
}

/** For the router: how many entries lie between the browser and the page under a layer. */
export const layerSteps = () => (isOnLayer() && !isLeaving ? 1 : 0)
