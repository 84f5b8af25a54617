import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { withUsedIcons } from './icons'

/**
 * Metro exports one chunk with the entry point and one, `__common`, with all modules that two routes share, and loads
 * both before anything is drawn. This splits them into other chunks: what the first page needs, what visitors need to
 * sign in, and what is left for members. Routes keep their own chunks; modules that arrive twice are defined once.
 *
 * Run as `tsx scripts/firstLoad.ts dist`.
 */

interface Module {
  id: number
  factory: string
  /** The ids of its dependencies, by their index in its dependency map: the code says `d[0]`, `d[1]`. */
  needs: Record<string, number>
  /** The chunks of its dynamic imports. */
  paths: Record<string, string>
  /** The indexes of its dynamic imports. */
  later: Set<string>
  /** Its re-exports. Each is a getter, so the module behind it runs only when somebody reads that name. */
  handedOn: { name: string; place: string }[]
  /** The indexes of its other dependencies. */
  used: Set<string>
  /** The names of all properties that it reads. */
  read: string[]
}

const DEFINITION = /^__d\(([\s\S]*),(\d+),(\[[^\]]*\]|\{"0":.*\})\);/

const modulesOf = (script: string) =>
  script
    .split(/\n(?=__d\()/)
    .filter(part => part.startsWith('__d('))
    .map(readModule)

function readModule(definition: string): Module {
  const [, factory, id, list] = DEFINITION.exec(definition) ?? []
  // The minified names of `require` and of the dependency map.
  const names = factory?.match(/^function\(([^)]*)\)/)?.[1]?.split(',') ?? []
  const [require = 'r', places = 'd'] = [names[1], names[6]].map(name => name?.replaceAll('$', '\\$'))
  if (!factory || !list) throw new Error(`A module of the export can't be read: ${definition.slice(0, 80)}`)
  const { paths = {}, ...needs } = { ...JSON.parse(list) }

  const placesIn = (code: string, pattern: string) =>
    [...code.matchAll(new RegExp(pattern, 'g'))].map(([, place = '']) => place)
  const later = new Set(
    placesIn(factory, `\\b${require}\\(${places}\\[\\d+\\]\\)\\(${places}\\[(\\d+)\\],${places}\\.paths`),
  )
  const handedOn: Module['handedOn'] = []
  const asked = `return ${require}\\(${places}\\[(\\d+)\\]\\)\\.[\\w$]+;?\\}`
  const own = factory.replace(
    new RegExp(`(?:["']([\\w$]+)["'],\\{enumerable:!0,get:function|get ([\\w$]+))\\(\\)\\{${asked}`, 'g'),
    (_all, defined, getter, place) => {
      handedOn.push({ name: defined ?? getter, place })
      return ''
    },
  )
  const used = new Set(placesIn(own, `\\b${places}\\[(\\d+)\\]`).filter(place => !later.has(place)))
  const unpacked = [...own.matchAll(/\{([^{}]*)\}=/g)].flatMap(
    ([, names = '']) => names.match(/[\w$]+/g) ?? [],
  )
  const read = [...own.matchAll(/\.([\w$]+)/g)].map(([, name = '']) => name).concat(unpacked)
  return { id: Number(id), factory, needs, paths, later, handedOn, used, read }
}

/** Tree shaking: finds the modules that may run. A re-export counts once any of them reads a property of its name. */
function follower(modules: Map<number, Module>) {
  const found = new Set<number>()
  const names = new Set<string>()
  const waiting = new Map<string, Set<number>>()
  const read = (name: string) => {
    if (names.has(name)) return
    names.add(name)
    waiting.get(name)?.forEach(include)
  }
  const include = (id: number) => {
    const module = modules.get(id)
    if (!module || found.has(id)) return
    found.add(id)
    for (const place of module.used) include(module.needs[place] as number)
    for (const { name, place } of module.handedOn) {
      const target = module.needs[place] as number
      if (names.has(name)) include(target)
      else waiting.set(name, (waiting.get(name) ?? new Set()).add(target))
    }
    module.read.forEach(read)
  }
  return { found, include }
}

interface Dealt {
  /** The chunks of the export whose place these take. */
  replaced: string[]
  first: string
  visitors: string
  members: string
}

/** Splits the chunks of an export, given by their addresses, anew. `addressOf` names a file by its content. */
export function firstLoad(
  scripts: Record<string, string>,
  addressOf: (name: string, script: string) => string,
): Dealt {
  const find = (name: string) => {
    const found = Object.keys(scripts).find(address => path.basename(address).startsWith(name))
    if (!found) throw new Error(`The export has no ${name} script.`)
    return found
  }
  const replaced = [find('__common-'), find('entry-')]
  const entry = scripts[find('entry-')] ?? ''
  const modules = new Map(
    Object.values(scripts)
      .flatMap(modulesOf)
      .map(module => [module.id, module]),
  )
  const routes = [...modules.values()].find(({ factory }) => factory.includes('"./_layout.tsx":'))
  if (!routes) throw new Error('The export has no routes.')
  const screens = screensOf(routes)
  const screen = (file: string) => {
    const found = screens.find(one => one.file === file)
    if (!found) throw new Error(`The export has no route ${file}.`)
    return found.id
  }

  const { found, include } = follower(modules)
  const runs = entry.match(/^__r\(\d+\);/gm) ?? []
  for (const run of runs) include(Number(run.match(/\d+/)))
  include(screen('_layout'))
  include(screen('index'))
  const first = new Set(found)

  // Behind the first page come the session and the screens for signing in, with all frames: the router reads them early.
  const start = find('start-')
  const own = [start]
  for (const { paths } of modules.values())
    for (const [id, address] of Object.entries(paths)) if (address === start) include(Number(id))
  for (const { file, id, address } of screens) {
    if (audienceOf(file) !== 'visitors' && !file.endsWith('/_layout')) continue
    include(id)
    own.push(address)
  }
  const visitors = new Set([...found].filter(id => !first.has(id)))
  const members = new Set(
    replaced
      .flatMap(address => modulesOf(scripts[address] ?? '').map(({ id }) => id))
      .filter(id => !found.has(id)),
  )

  const write = (ids: Set<number>, files: [Set<number>, string][]) =>
    [...ids]
      .map(id => {
        const { factory, needs, paths, later } = modules.get(id) as Module
        const where = { ...paths }
        for (const place of later) {
          const target = needs[place] as number
          const file = files.find(([held]) => held.has(target))
          if (file) where[target] = file[1]
        }
        return `__d(${factory},${id},${JSON.stringify({ ...needs, paths: where })});`
      })
      .join('\n')

  const ahead: Ahead = { members: [], staff: [] }
  for (const [address, script] of Object.entries(scripts)) {
    const file = screens.find(one => one.address === address)?.file
    const isHere = file === '_layout' || file === 'index' || address.includes('__expo-metro-runtime-')
    const isLarge = script.length > LARGE
    if (isHere || isLarge || replaced.includes(address) || own.includes(address)) continue
    ahead[audienceOf(file) === 'staff' ? 'staff' : 'members'].push(address)
  }
  const forMembers = `globalThis.screensAhead=${JSON.stringify(ahead)};\n${write(members, [])}`
  const membersAddress = addressOf('members', forMembers)
  const forVisitors = write(visitors, [[members, membersAddress]])
  const visitorsAddress = addressOf('visitors', forVisitors)
  const later: [Set<number>, string][] = [
    [visitors, visitorsAddress],
    [members, membersAddress],
  ]
  const forAll = [loader(visitorsAddress, membersAddress, own), write(first, later), ...runs].join('\n')
  return { replaced, first: forAll, visitors: forVisitors, members: forMembers }
}

/** Scripts of so many characters come when they are used: few members need them on a visit. */
const LARGE = 200_000

/** The scripts of screens that somebody may open next. */
type Ahead = Record<'members' | 'staff', string[]>

/** Each screen's file, with its module and the address of its script. */
const screensOf = ({ factory, needs, paths }: Module) =>
  [...factory.matchAll(/"\.\/([^"]+)\.tsx":[^}]*?\(\w+\[(\d+)\],\w+\.paths/g)].map(
    ([, file = '', place = '']) => {
      const id = needs[place] as number
      return { file, id, address: paths[id] ?? '' }
    },
  )

/** Signing in and all that belongs to it lies directly in `src/app`, members' screens in folders, staff's in `admin`. */
function audienceOf(screen: string | undefined): 'visitors' | 'members' | 'staff' {
  if (screen === undefined) return 'members'
  if (screen.startsWith('admin/')) return 'staff'
  return screen.includes('/') ? 'members' : 'visitors'
}

/**
 * Whatever is loaded later may need the files before it, so they come along. What somebody may open next follows when
 * there is time, to be there without a connection too: members' screens, staff's for whoever has opened one of them,
 * and what members share for visitors who are about to sign in. What can't be had is waited for. If a newer version
 * of the app has taken its place, the page starts anew with that.
 */
const loader = (visitors: string, members: string, own: string[]) => `(() => {
  const visitors = ${JSON.stringify(visitors)}
  const members = ${JSON.stringify(members)}
  // What the visitors' file holds already.
  const own = ${JSON.stringify(own)}
  const signingIn = /\\/(auth|sign-?(in|up))-[^/]*$/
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
  const asked = new Set()
  const fetchAs = (rel, href) => {
    if (asked.has(href)) return
    asked.add(href)
    document.head.append(Object.assign(document.createElement('link'), { rel, as: 'script', href }))
  }
  const fetchAhead = async addresses => {
    await pause(3000)
    for (const address of addresses) fetchAs('prefetch', address)
  }
  const filesFor = address => {
    if (address === visitors || own.includes(address)) return [visitors]
    return address === members ? [visitors, members] : [visitors, members, address]
  }
  let load
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => load,
    set: plain => {
      const get = patiently(plain)
      load = async address => {
        // All are fetched at once and run in turn: what is defined may be asked for at any moment.
        const files = filesFor(address)
        // Nothing competes with the first page until the app has taken the place of its drawing.
        while (document.getElementById('landing')) await pause(50)
        if (files.length > 1) for (const file of files) fetchAs('preload', file)
        for (const file of files) await get(file)
        const { screensAhead } = globalThis
        if (screensAhead) void fetchAhead(screensAhead[screensAhead.staff.includes(address) ? 'staff' : 'members'])
        else if (signingIn.test(address)) void fetchAhead([members])
      }
    },
  })
})();`

function rewrite(folder: string) {
  const place = '/_expo/static/js/web/'
  const fileOf = (address: string) => path.join(folder, address)
  const scripts = Object.fromEntries(
    readdirSync(fileOf(place))
      .filter(name => name.endsWith('.js'))
      .map(name => [place + name, readFileSync(fileOf(place + name), 'utf8')]),
  )
  const addressOf = (name: string, script: string) =>
    `${place}${name}-${createHash('sha256').update(script).digest('hex').slice(0, 32)}.js`
  const { replaced, visitors, members, ...dealt } = firstLoad(scripts, addressOf)
  const first = withUsedIcons(dealt.first)
  for (const [name, script] of Object.entries({ first, visitors, members }))
    writeFileSync(fileOf(addressOf(name, script)), script)

  const page = path.join(folder, 'index.html')
  let html = readFileSync(page, 'utf8')
  for (const [index, address] of replaced.entries()) {
    const tag = `<script src="${address}" defer></script>`
    if (!html.includes(tag)) throw new Error(`The page does not load ${address}.`)
    html = html.replace(tag, index ? '' : `<script src="${addressOf('first', first)}" defer></script>`)
    rmSync(fileOf(address))
  }
  writeFileSync(page, html)
}

if (process.argv[1]?.endsWith('firstLoad.ts')) rewrite(process.argv[2] ?? 'dist')
