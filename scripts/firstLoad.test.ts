/*
 * Tests how an export is split, on a small one written by hand. The scripts that come out are
 * executed in a context of their own, where __d only notes each module's id and dependencies and
 * no factory runs. The second test goes on in the context of the first script, since that script
 * installs the loader as a setter on __loadBundleAsync.
 */
import vm from 'node:vm'
import { firstLoad } from './firstLoad'

/**
 * The splitter finds require and the dependency map by their places among the parameters, second
 * and seventh, so this list has to keep its order: here they are r and d.
 */
const module = (id: number, code: string, needs: unknown = []) =>
  `__d(function(g,r,i,a,m,e,d){${code}},${id},${JSON.stringify(needs)});`

/**
 * With place 2, the index route asks for d[2], which is module 11, and paths gives the address of
 * its script under that id.
 */
const route = (file: string, place: number) =>
  `"./${file}.tsx":{enumerable:!0,get:()=>r(d[0])(d[${place}],d.paths)}`

/**
 * A getter of this form counts as a re-export: the module behind it is needed only once an
 * included module reads a property of that name.
 */
const handOn = (name: string, place: number) =>
  `Object.defineProperty(e,"${name}",{enumerable:!0,get:function(){return r(d[${place}]).default}})`

// The first page draws a button from a library of two pieces. Signing in asks for a field, members' feed for a list.
const scripts = {
  '/js/entry-1.js': [
    module(
      1,
      `e.routes={${[route('_layout', 1), route('index', 2), route('auth', 3), route('(tabs)/feed', 4)].join()}}`,
      {
        '0': 2,
        '1': 10,
        '2': 11,
        '3': 12,
        '4': 13,
        paths: {
          '10': '/js/_layout-1.js',
          '11': '/js/index-1.js',
          '12': '/js/auth-1.js',
          '13': '/js/feed-1.js',
        },
      },
    ),
    module(2, 'e.later=1'),
    module(3, `${handOn('Button', 0)},${handOn('List', 1)}`, [20, 21]),
    '__r(1);',
  ].join('\n'),
  '/js/_layout-1.js': module(10, 'e.start=()=>r(d[0])(d[1],d.paths),e.settings=()=>r(d[0])(d[2],d.paths)', {
    '0': 2,
    '1': 14,
    '2': 22,
    paths: { '14': '/js/start-1.js' },
  }),
  '/js/index-1.js': module(11, 'e.button=r(d[0]).Button;e.text=`a\nb`', [3]),
  '/js/auth-1.js': module(12, 'e.field=r(d[0])', [23]),
  '/js/feed-1.js': module(13, 'e.list=r(d[0]).List', [3]),
  '/js/start-1.js': module(14, 'e.session=1'),
  '/js/__common-1.js': [
    module(20, 'e.default="button"'),
    module(21, 'e.default="list"'),
    module(22, 'e.name="settings"'),
    module(23, 'e.name="field"'),
  ].join('\n'),
}
/**
 * File names that don't depend on the content let the tests spell the addresses out.
 */
const deal = (given: Record<string, string> = scripts) => firstLoad(given, name => `/js/${name}.js`)

function run(script: string, page = vm.createContext({})) {
  const defined = new Map<number, Record<string, unknown>>()
  Object.assign(page, {
    __d: (_factory: unknown, id: number, needs: Record<string, unknown>) => defined.set(id, needs),
    __r: () => {},
  })
  vm.runInContext(script, page)
  // The default order is that of strings and would put 10 before 2.
  return { defined, page, ids: [...defined.keys()].sort((a, b) => a - b) }
}

test('each file has what its people need, without what is only handed on', () => {
  const { replaced, first, visitors, members } = deal()
  expect(replaced).toEqual(['/js/__common-1.js', '/js/entry-1.js'])
  const { ids, defined } = run(first)
  // The first page reads Button, so 20 comes along with 3. Nothing on it reads List, so 21 is left
  // for members.
  expect(ids).toEqual([1, 2, 3, 10, 11, 20])
  // Module 10 had no path for 22, which lay in the common chunk. It gets one now that 22 has moved
  // to the members' file.
  expect(defined.get(10)).toMatchObject({ paths: { '14': '/js/visitors.js', '22': '/js/members.js' } })
  expect(run(visitors).ids).toEqual([12, 14, 23])
  expect(run(members).ids).toEqual([21, 22])
})

test('files run in turn, and one that is missing is waited for', async () => {
  const { page } = run(deal().first)
  const ran: string[] = []
  page.load = async (address: string) => {
    // The largest file comes last, and has to run first all the same.
    if (address === '/js/visitors.js') await new Promise(setImmediate)
    ran.push(address)
    if (ran.length === 3) throw new Error('The connection was lost.')
  }
  // Only the wait before the next try ends; other screens' scripts are not fetched here.
  page.setTimeout = (done: () => void, ms: number) => ms < 3000 && done()
  // Without a landing element the loader has nothing to wait for before its first file.
  page.document = { getElementById: () => null, createElement: () => ({}), head: { append: () => {} } }
  page.fetch = async () => {
    throw new Error('There is no connection.')
  }
  await vm.runInContext('__loadBundleAsync = load; __loadBundleAsync("/js/feed-1.js")', page)
  // The third load fails after its address is noted, so the feed stands here twice: the failed
  // try, and the next one after a wait of 1000 ms.
  expect(ran).toEqual(['/js/visitors.js', '/js/members.js', '/js/feed-1.js', '/js/feed-1.js'])

  ran.length = 0
  // The visitors' file holds this screen already, so its own script is not asked for.
  await vm.runInContext('__loadBundleAsync("/js/auth-1.js")', page)
  expect(ran).toEqual(['/js/visitors.js'])
})

test('an export that looks different ends the build', () => {
  // This begins like a module but has no id and no dependencies, so it can't be parsed.
  expect(() => deal({ ...scripts, '/js/feed-1.js': '__d(function(){})' })).toThrow("can't be read")
})
