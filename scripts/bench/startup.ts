import './app'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { openApp } from '../../tests/member'
import { type Figure, median } from './figures'
import { growNetwork } from './network'

const [FEW, MANY] = [1000, 100_000]
const LOADS = 9

/** What may grow: the load must depend on what a member holds, not on how many others there are. */
const LIMIT = 1.5

interface Load {
  requests: number
  bytes: number
  ms: number
}

/** Starts the app among few posts and among many, in turns. */
export async function measureStartUp(): Promise<Figure[]> {
  const small = await startNetwork(FEW)
  const large = await startNetwork(MANY)
  try {
    const loads: { small: Load; large: Load }[] = []
    for (let round = 0; round <= LOADS; round++) {
      const pair = { small: await small.load(), large: await large.load() }
      // The first one warms up caches and the compiler.
      if (round) loads.push(pair)
    }
    const time = (size: 'small' | 'large') => median(loads.map(pair => pair[size].ms))
    return [
      { what: 'time', value: time('large'), unit: 'ms' },
      {
        what: `beside ${FEW.toLocaleString('en')} posts`,
        value: time('large') / time('small'),
        unit: 'times',
        atMost: LIMIT,
      },
      { what: 'requests', value: median(loads.map(({ large }) => large.requests)), unit: '' },
      { what: 'received', value: median(loads.map(({ large }) => large.bytes)) / 1024, unit: 'KB' },
    ]
  } finally {
    small.stop()
    large.stop()
  }
}

/** A process of its own for each network, since only one app fits into one. */
async function startNetwork(posts: number) {
  const child = fork(__filename, [String(posts)])
  const ended = once(child, 'exit').then(() => {
    throw new Error('The network ended by itself')
  })
  // Heard below while an answer is awaited; later the end is no surprise.
  ended.catch(() => {})
  const answer = async (): Promise<Load> => {
    const [message] = await Promise.race([once(child, 'message'), ended])
    return message
  }
  await answer()
  return {
    load: () => {
      child.send('load')
      return answer()
    },
    stop: () => child.disconnect(),
  }
}

async function serveNetwork(posts: number) {
  // The app tells that there is no device here which could receive pushes.
  console.warn = () => {}
  const backend = await startTestBackend()
  const { state, member } = await prepare(backend)
  await growNetwork(backend.pool, 0, posts)
  process.on('message', async () => process.send?.(await measureLoad(() => state.startState())))
  process.once('disconnect', async () => {
    await member.close()
    await backend.stop()
    process.exit()
  })
  process.send?.('ready')
}

async function prepare(backend: TestBackend) {
  const modules = () => require('#/state/start') as typeof import('#/state/start')
  const member = await openApp(backend, 'Ana Silva', { modules })
  return { member, state: member.extra }
}

const QUIET_MS = 300

/** From the start until the last answer: the load is over when nothing was asked for a while. */
async function measureLoad(start: () => () => void): Promise<Load> {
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

if (require.main === module) void serveNetwork(Number(process.argv[2]))
