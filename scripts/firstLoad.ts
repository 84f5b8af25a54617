import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { withUsedIcons } from './icons'

/**
 * The export puts every module that two screens share into one file and loads it before anything is drawn. This
 * writes a file beside it with what the first page needs alone; the shared file follows with the first screen that
 * asks for it. Modules that arrive twice are defined once, so the exported files stay as they are.
 *
 * Run as `tsx scripts/firstLoad.ts dist`.
 */

interface Module {
  id: number
  factory: string
  /** What it requires, by the places its code names: `d[0]`, `d[1]`. */
  needs: Record<string, number>
  /** In which files the modules are that it imports later. */
  paths: Record<string, string>
}

const DEFINITION = /^__d\(([\s\S]*),(\d+),(\[[^\]]*\]|\{"0":.*\})\);/
const LATER = /r\(d\[\d+\]\)\(d\[(\d+)\],d\.paths/g

function modulesOf(script: string): Module[] {
  return script
    .split(/\n(?=__d\()/)
    .filter(part => part.startsWith('__d('))
    .map(part => {
      const [, factory, id, needs] = DEFINITION.exec(part) ?? []
      if (!factory || !needs) throw new Error(`A module of the export can't be read: ${part.slice(0, 80)}`)
      const { paths = {}, ...places } = { ...JSON.parse(needs) }
      return { id: Number(id), factory, needs: places, paths }
    })
}

const placesOfLater = ({ factory }: Module) => new Set([...factory.matchAll(LATER)].map(([, place]) => place))

/** The script that takes the shared file's place, from all of the export's scripts by their addresses. */
export function firstLoad(scripts: Record<string, string>): { shared: string; script: string } {
  const addressOf = (name: string) => {
    const found = Object.keys(scripts).find(address => path.basename(address).startsWith(name))
    if (!found) throw new Error(`The export has no ${name} script.`)
    return found
  }
  const shared = addressOf('__common-')
  const entry = modulesOf(scripts[addressOf('entry-')] ?? '')
  const there = new Set(entry.map(({ id }) => id))
  const inShared = new Set(modulesOf(scripts[shared] ?? '').map(({ id }) => id))
  const modules = new Map(
    Object.values(scripts)
      .flatMap(modulesOf)
      .map(module => [module.id, module]),
  )

  const routes = entry.find(({ factory }) => factory.includes('"./_layout.tsx":'))
  const routeId = (file: string) => {
    const place = routes?.factory.match(
      new RegExp(`"\\./${file}\\.tsx":[^}]*?\\(d\\[(\\d+)\\],d\\.paths`),
    )?.[1]
    const id = place && routes?.needs[place]
    if (!id) throw new Error(`The export has no route ${file}.`)
    return id
  }

  const first = new Set<number>()
  const include = (id: number) => {
    const module = modules.get(id)
    if (!module || there.has(id) || first.has(id)) return
    first.add(id)
    const later = placesOfLater(module)
    for (const [place, needed] of Object.entries(module.needs)) if (!later.has(place)) include(needed)
  }
  include(routeId('_layout'))
  include(routeId('index'))

  const definitions = [...first].map(id => {
    const module = modules.get(id) as Module
    const paths = { ...module.paths }
    for (const place of placesOfLater(module)) {
      const target = module.needs[place ?? '']
      if (target && inShared.has(target) && !first.has(target)) paths[target] = shared
    }
    return `__d(${module.factory},${id},${JSON.stringify({ ...module.needs, paths })});`
  })
  const screens = routes ? screensOf(routes) : new Map<string, string>()
  const ahead: Ahead = { visitors: [], members: [], staff: [] }
  for (const address of Object.keys(scripts)) {
    const screen = screens.get(address)
    const isHere = screen === '_layout' || screen === 'index' || /(entry|__expo-metro-runtime)-/.test(address)
    const isTool = screen === undefined && (scripts[address]?.length ?? 0) > LARGE
    if (!isHere && !isTool && address !== shared) ahead[audienceOf(screen)].push(address)
  }
  return { shared, script: [loader(shared, ahead), ...definitions].join('\n') }
}

/** From so many characters on, what is no screen comes when it is used: few members ever need it. */
const LARGE = 200_000

/** Who will soon need which scripts. */
type Ahead = Record<'visitors' | 'members' | 'staff', string[]>

/** The file of each screen by the address of its script. */
const screensOf = ({ factory, needs, paths }: Module) =>
  new Map(
    [...factory.matchAll(/"\.\/([^"]+)\.tsx":[^}]*?\(d\[(\d+)\],d\.paths/g)].map(
      ([, file = '', place = '']) => [paths[needs[place] ?? ''] ?? '', file],
    ),
  )

/** Signing in and all that belongs to it lies directly in `src/app`, members' screens in folders, staff's in `admin`. */
function audienceOf(screen: string | undefined): keyof Ahead {
  if (screen === undefined) return 'members'
  if (screen.startsWith('admin/')) return 'staff'
  return screen.includes('/') ? 'members' : 'visitors'
}

/**
 * Whatever is loaded later may need the shared file, so that comes along. The screens that somebody may open next
 * follow when there is time, to be there without a connection too: those for signing in, a member's own, and staff's
 * for whoever has opened one of them. What can't be had is waited for. If a newer version of the app has taken its
 * place, the page starts anew with that.
 */
const loader = (shared: string, ahead: Ahead) => `(() => {
  const shared = ${JSON.stringify(shared)}
  const pause = ms => new Promise(resolve => setTimeout(resolve, ms))
  const isGone = address => fetch(address, { method: 'HEAD' }).then(({ status }) => status === 404, () => false)
  const startAnewFor = address => {
    if (sessionStorage.getItem('missing') === address) return
    sessionStorage.setItem('missing', address)
    location.reload()
  }
  const patiently = plain => async address => {
    for (let wait = 1000; ; wait = Math.min(2 * wait, 15000)) {
      try {
        return await plain(address)
      } catch {
        if (await isGone(address)) startAnewFor(address)
        await pause(wait)
      }
    }
  }
  const fetchAs = (rel, href) =>
    document.head.append(Object.assign(document.createElement('link'), { rel, as: 'script', href }))
  const ahead = ${JSON.stringify(ahead)}
  const isMember = () => {
    try {
      return Object.keys(localStorage).some(key => /^sb-.+-auth-token$/.test(key))
    } catch {
      return false
    }
  }
  const fetchAhead = async audience => {
    const addresses = ahead[audience]
    ahead[audience] = []
    if (!addresses.length) return
    await pause(3000)
    for (const address of addresses) fetchAs('prefetch', address)
  }
  let load
  let isSharedHere = false
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => load,
    set: plain => {
      const get = patiently(plain)
      load = async address => {
        // Both are fetched at once. The shared file runs first: what is defined may be asked for at any moment.
        if (!isSharedHere && address !== shared) fetchAs('preload', address)
        await get(shared)
        if (address !== shared) await get(address)
        isSharedHere = true
        void fetchAhead(ahead.staff.includes(address) ? 'staff' : isMember() ? 'members' : 'visitors')
      }
    },
  })
})();`

function rewrite(folder: string) {
  const place = '/_expo/static/js/web/'
  const names = readdirSync(path.join(folder, place)).filter(name => name.endsWith('.js'))
  const { shared, script: whole } = firstLoad(
    Object.fromEntries(
      names.map(name => [place + name, readFileSync(path.join(folder, place, name), 'utf8')]),
    ),
  )
  const script = withUsedIcons(whole)
  const name = `first-${createHash('sha256').update(script).digest('hex').slice(0, 32)}.js`
  writeFileSync(path.join(folder, place, name), script)

  const page = path.join(folder, 'index.html')
  const html = readFileSync(page, 'utf8')
  if (!html.includes(`src="${shared}"`)) throw new Error('The page does not load the shared script.')
  writeFileSync(page, html.replace(`src="${shared}"`, `src="${place}${name}"`))
}

if (process.argv[1]?.endsWith('firstLoad.ts')) rewrite(process.argv[2] ?? 'dist')
