import vm from 'node:vm'
import { firstLoad } from './firstLoad'

const module = (id: number, code: string, needs: unknown = []) =>
  `__d(function(g,r,i,a,m,e,d){${code}},${id},${JSON.stringify(needs)});`

const route = (file: string, place: number) =>
  `"./${file}.tsx":{enumerable:!0,get:()=>r(d[0])(d[${place}],d.paths)}`

// The layout and the first page share a button, and import the settings later; two other screens share a list.
const scripts = {
  '/js/entry-1.js': [
    module(1, `e.routes={${route('_layout', 1)},${route('index', 2)},${route('feed', 3)}}`, {
      '0': 2,
      '1': 10,
      '2': 11,
      '3': 12,
      paths: { '10': '/js/_layout-1.js', '11': '/js/index-1.js', '12': '/js/feed-1.js' },
    }),
    module(2, 'e.later=1'),
  ].join('\n'),
  '/js/_layout-1.js': module(10, 'e.button=r(d[0]);e.settings=()=>r(d[1])(d[2],d.paths)', [20, 2, 22]),
  '/js/index-1.js': module(11, 'e.button=r(d[0]);e.text=`a\nb`', [20]),
  '/js/feed-1.js': module(12, 'e.list=r(d[0])', [21]),
  '/js/__common-1.js': [
    module(20, 'e.name="button"'),
    module(21, 'e.name="list"'),
    module(22, 'e.name="settings"'),
  ].join('\n'),
}

test('the first page comes with its own modules, and what is loaded later with the shared ones', async () => {
  const { shared, script } = firstLoad(scripts)
  expect(shared).toBe('/js/__common-1.js')

  const defined = new Map<number, Record<string, unknown>>()
  const page = vm.createContext({
    __d: (_factory: unknown, id: number, needs: Record<string, unknown>) => defined.set(id, needs),
  })
  vm.runInContext(script, page)
  expect([...defined.keys()].sort()).toEqual([10, 11, 20])
  expect(defined.get(10)).toMatchObject({ '0': 20, '2': 22, paths: { '22': shared } })

  const ran: string[] = []
  page.load = async (address: string) => {
    // The shared file is large and comes last, and has to run first all the same.
    if (address === shared) await new Promise(setImmediate)
    ran.push(address)
    if (ran.length === 2) throw new Error('The connection was lost.')
  }
  // Only the wait before the next try ends; the other screens' scripts are not fetched here.
  page.setTimeout = (done: () => void, ms: number) => ms < 3000 && done()
  page.document = { createElement: () => ({}), head: { append: () => {} } }
  page.fetch = async () => {
    throw new Error('There is no connection.')
  }
  await vm.runInContext('__loadBundleAsync = load; __loadBundleAsync("/js/feed-1.js")', page)
  expect(ran).toEqual([shared, '/js/feed-1.js', '/js/feed-1.js'])
})

test('an export that looks different ends the build', () => {
  expect(() => firstLoad({ ...scripts, '/js/feed-1.js': '__d(function(){})' })).toThrow("can't be read")
})
