import Module from 'node:module'

/**
 * Lets `openApp` of tests/member.ts and `openProduct` of tests/journeys/browser.ts run outside of tests. The former
 * brings a fake phone through Jest, of which this offers the few functions that they call. One app a process. Import this before it.
 */
const fakes = new Map<string, unknown>()

const loader = Module as unknown as { _load: (name: string, ...rest: unknown[]) => unknown }
const load = loader._load
loader._load = (name, ...rest) => (fakes.has(name) ? fakes.get(name) : load(name, ...rest))

Object.assign(globalThis, {
  afterEach: () => {},
  jest: {
    setTimeout: () => {},
    fn: (does = () => undefined) => does,
    isolateModules: (run: () => void) => run(),
    doMock: (name: string, make: () => unknown) => fakes.set(name, make()),
  },
})
