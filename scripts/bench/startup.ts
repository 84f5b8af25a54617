import './app'
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { openApp } from '../../tests/member'
import { growNetwork } from './network'

const SIZES = [1000, 10_000, 100_000]
const LOADS = 7

/** What may grow: the load must depend on what a member holds, not on how many others there are. */
const LIMIT = 1.5

/** Starts the app as one member while the network around them grows, and prints what each start-up load costs. */
export async function measureStartUp() {
  const backend = await startTestBackend()
  try {
    const { state, member } = await prepare(backend)
    const times: number[] = []
    for (const [step, posts] of SIZES.entries()) {
      await growNetwork(backend.pool, SIZES[step - 1] ?? 0, posts)
      const loads = []
      for (let load = 0; load < LOADS; load++) loads.push(await measureLoad(() => state.startState()))
      loads.sort((one, other) => one.ms - other.ms)
      const median = loads[Math.floor(LOADS / 2)]
      if (!median) throw new Error('Nothing was measured')
      times.push(median.ms)
      console.log(
        `Start-up load among ${posts.toLocaleString('en')} posts: ${median.requests} requests, ` +
          `${Math.round(median.bytes / 1024)} KB, ${median.ms.toFixed(0)} ms`,
      )
    }
    const ratio = (times.at(-1) ?? 0) / (times[0] ?? 1)
    console.log(`The last takes ${ratio.toFixed(2)} times the first; at most ${LIMIT} is good.`)
    await member.close()
    return { ratio, limit: LIMIT }
  } finally {
    await backend.stop()
  }
}

async function prepare(backend: TestBackend) {
  const modules = () => require('#/state/start') as typeof import('#/state/start')
  const member = await openApp(backend, 'Ana Silva', { modules })
  return { member, state: member.extra }
}

const QUIET_MS = 300

/** From the start until the last answer: the load is over when nothing was asked for a while. */
async function measureLoad(start: () => () => void) {
  const load = { requests: 0, bytes: 0, ms: 0 }
  let open = 0
  const begin = performance.now()
  let lastAnswer = begin

  const { fetch } = globalThis
  globalThis.fetch = async (...request) => {
    load.requests += 1
    open += 1
    try {
      const response = await fetch(...request)
      const body = await response.arrayBuffer()
      load.bytes += body.byteLength
      return new Response(body.byteLength ? body : null, response)
    } finally {
      open -= 1
      lastAnswer = performance.now()
    }
  }
  const stop = start()
  while (open > 0 || performance.now() - lastAnswer < QUIET_MS) {
    await new Promise(resolve => setTimeout(resolve, 20))
  }
  stop()
  globalThis.fetch = fetch
  return { ...load, ms: lastAnswer - begin }
}

if (require.main === module) {
  void measureStartUp().then(({ ratio, limit }) => {
    process.exitCode = ratio > limit ? 1 : 0
  })
}
