// Runs before any package is there, so it uses Node alone.
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/**
 * Worked out from where the script lies, so commands behave the same from whatever folder they are
 * started.
 */
export const root = path.resolve(import.meta.dirname, '..')
/**
 * Holds the lock file's hash. It lies inside node_modules, so deleting that folder also makes the
 * next install run.
 */
const installed = path.join(root, 'node_modules/.installed')
const built = path.join(root, 'dist/.built')

/** Runs a program of the project in the foreground; its failure ends this one. */
export function run(command, args, environment = {}) {
  // Blocks until the program ends. The given variables are spread last and win over inherited
  // ones.
  const { status, signal } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...environment },
  })
  // A program killed by a signal has status null; then the message names the signal and the exit
  // code is 1.
  if (status !== 0) {
    console.error(`${[command, ...args].join(' ')} failed (${signal ?? status}).`)
    process.exit(status ?? 1)
  }
}

export const bin = name => path.join(root, 'node_modules/.bin', name)

/**
 * Hashes paths along with contents, so a renamed file counts as a change. The order of the list
 * matters too.
 */
const fingerprint = files => {
  const hash = createHash('sha256')
  for (const file of files) hash.update(file).update(readFileSync(path.join(root, file)))
  return hash.digest('hex')
}

/**
 * True as well when no stamp was written yet.
 */
const isNew = (stamp, mark) => !existsSync(stamp) || readFileSync(stamp, 'utf8') !== mark

export function install() {
  const lock = fingerprint(['package-lock.json'])
  if (!isNew(installed, lock)) return
  console.log('Installing packages…')
  // A clean install throws away what is there; after that, only the difference.
  const how = existsSync(path.join(root, 'node_modules/.package-lock.json')) ? 'install' : 'ci'
  run('npm', [how, '--no-audit', '--no-fund', '--include=dev', '--loglevel=error'])
  // Reached only after npm succeeded, since run ends the process otherwise.
  writeFileSync(installed, lock)
}

/**
 * Leaves tests out, so editing one causes no new build, and sorts, because the fingerprint depends
 * on the order.
 */
const filesUnder = folder =>
  readdirSync(path.join(root, folder), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map(entry => path.relative(root, path.join(entry.parentPath, entry.name)))
    .sort()

/** Exports the browser app when something that it is made of changed. */
export function buildApp() {
  const source = fingerprint([
    'package-lock.json',
    'app.json',
    'app.config.js',
    'metro.config.js',
    'scripts/firstLoad.ts',
    'scripts/icons.ts',
    'scripts/transformer.js',
    'supabase/functions/create-sample-users/people.ts',
    ...['src', 'assets', 'public', 'scripts/landing'].flatMap(filesUnder),
  ])
  if (!isNew(built, source)) return
  console.log('Building the app…')
  run(bin('expo'), ['export', '--platform', 'web', '--output-dir', 'dist'], {
    CI: '1',
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
  })
  // These steps take the dist folder that the export has just filled, so they come after it.
  run(bin('tsx'), ['scripts/firstLoad.ts', 'dist'])
  run(bin('tsx'), ['scripts/icons.ts', 'dist'])
  run(bin('tsx'), ['scripts/landing/draw.ts', 'dist'])
  run(bin('tsx'), ['scripts/compress.ts', 'dist'])
  mkdirSync(path.dirname(built), { recursive: true })
  // Written last: a build that breaks off leaves no matching stamp and is repeated.
  writeFileSync(built, source)
}

/** The machine's own Chromium, or one that is installed now. */
function findBrowser() {
  // A name that the shell doesn't find makes execFileSync throw, and the empty list drops it.
  const onPath = ['chromium', 'chromium-browser', 'google-chrome'].flatMap(name => {
    try {
      return [execFileSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).trim()]
    } catch {
      return []
    }
  })
  // CHROMIUM wins over the path; without either, the result is undefined.
  return process.env.CHROMIUM ?? onPath[0]
}

export function ensureBrowser() {
  const found = findBrowser()
  if (found) return found
  console.log('Installing a browser for the journeys…')
  // getuid doesn't exist on Windows, hence the optional call.
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium'], { DEBIAN_FRONTEND: 'noninteractive' })
    return findBrowser()
  }
  run(bin('playwright-core'), ['install', 'chromium'])
  return ''
}
