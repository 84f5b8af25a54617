import { existsSync, readFileSync, statSync } from 'node:fs'
import path from 'node:path'
import { measureDating } from './bench/dating'
import { measureRealtime } from './bench/realtime'
import { measureRest } from './bench/rest'
import { measureSearch } from './bench/search'
import { measureStartUp } from './bench/startup'

/** What a visitor's browser fetches before the landing page stands. */
async function measureFirstLoad() {
  const dist = path.resolve('dist')
  if (!existsSync(dist)) {
    console.log('First load: build the app first (npm start).')
    return
  }
  const page = readFileSync(path.join(dist, 'index.html'), 'utf8')
  const scripts = [...page.matchAll(/<script[^>]+src="([^"]+)"/g)].map(([, source = '']) => source)
  const bytes = scripts.reduce((sum, source) => sum + statSync(path.join(dist, `${source}.br`)).size, 0)
  console.log(`First load: ${Math.round(bytes / 1024)} KB of compressed scripts (at most 350)`)
}

const measures = {
  load: measureFirstLoad,
  rest: measureRest,
  realtime: measureRealtime,
  search: measureSearch,
  dating: measureDating,
  startup: measureStartUp,
}

async function run(chosen: string[]) {
  for (const [name, measure] of Object.entries(measures)) {
    if (chosen.length === 0 || chosen.includes(name)) await measure()
  }
  process.exit(0)
}

void run(process.argv.slice(2))
