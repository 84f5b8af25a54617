import { isOnLayer, layerSteps, pushEntry } from '#/ui/backLayer'

interface Entry {
  path: string
  state: unknown
}

const LONGEST_STEP_MS = 100

/** Each of the browser's entries carries its number, which also outlives a reload. */
const position = () => (window.history.state as { position?: number } | null)?.position ?? 0

async function openAddress() {
  // The router is still being put together when it loads this file.
  const { router } = await import('expo-router')
  router.replace((window.location.pathname + window.location.search) as '/')
}

/** What the router knows of the browser's history. Used in place of the router's own, see metro.config.js. */
export function createMemoryHistory() {
  const entries = new Map<number, Entry>()
  let interruptStep: (() => void) | undefined

  return {
    get index() {
      return position()
    },

    get: (index: number) => entries.get(index),

    /** The closest earlier entry of a path, or -1. */
    backIndex({ path }: { path: string }) {
      for (let index = position() - 1; index >= 0; index -= 1) {
        if (entries.get(index)?.path === path) return index
      }
      return -1
    },

    push(entry: Entry) {
      interruptStep?.()
      const next = position() + 1
      for (const index of entries.keys()) if (index > next) entries.delete(index)
      entries.set(next, entry)
      pushEntry({ position: next }, entry.path)
    },

    replace(entry: Entry) {
      interruptStep?.()
      const current = position()
      const before = entries.get(current)
      const isSamePage = !before || before.path === entry.path
      const hash = isSamePage && !entry.path.includes('#') ? window.location.hash : ''
      entries.set(current, entry)
      window.history.replaceState({ position: current, layer: isOnLayer() }, '', entry.path + hash)
    },

    /** Moves through the entries, never out of the app. Resolves once there, rejects when something else came first. */
    go(steps: number): Promise<void> | undefined {
      interruptStep?.()
      const distance = Math.max(position() + steps, 0) - position()
      if (!distance) return undefined
      return new Promise((resolve, reject) => {
        const end = () => {
          clearTimeout(timer)
          window.removeEventListener('popstate', arrive)
          interruptStep = undefined
        }
        const arrive = () => {
          end()
          resolve()
        }
        const timer = setTimeout(arrive, LONGEST_STEP_MS)
        interruptStep = () => {
          end()
          reject(new Error('The history changed on the way.'))
        }
        window.addEventListener('popstate', arrive)
        window.history.go(distance - layerSteps())
      })
    },

    /** Tells when somebody presses the browser's own buttons. */
    listen(listener: () => void) {
      const move = () => {
        if (interruptStep) return
        // An entry from before a reload: its screen opens anew, the others stay.
        if (entries.has(position())) listener()
        else void openAddress()
      }
      window.addEventListener('popstate', move)
      return () => window.removeEventListener('popstate', move)
    },
  }
}
