/*
 * Runs all the project's checks in two batches and ends with a summary and an exit code. Checks
 * that need no built app run first, side by side; the browser journeys and the Android bundle
 * follow after `buildApp`. A failed check doesn't stop the others, because `check` reports failure
 * as a value.
 */
import { spawn } from 'node:child_process'
import { rmSync } from 'node:fs'
import { bin, buildApp, ensureBrowser, install, root } from './prepare.mjs'

install()
const chromium = ensureBrowser()

/** Runs a check and keeps its output together, however many run at once. */
function check(name, command, args, environment = {}) {
  const started = Date.now()
  return new Promise(resolve => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, FORCE_COLOR: '0', ...environment },
    })
    let output = ''
    // Both streams go into one string in the order in which they arrive, and it is printed only at
    // the end. Otherwise the lines of parallel checks would mix.
    child.stdout.on('data', chunk => (output += chunk))
    child.stderr.on('data', chunk => (output += chunk))
    // `close` comes after the output streams have ended, whereas `exit` can come before the last
    // lines. The promise resolves even on failure, so `Promise.all` waits for the whole batch.
    child.on('close', code => {
      const seconds = ((Date.now() - started) / 1000).toFixed(0)
      console.log(`\n── ${name}: ${code === 0 ? 'passed' : 'FAILED'} in ${seconds} s`)
      console.log(output.trimEnd())
      resolve({ name, passed: code === 0 })
    })
  })
}

const results = await Promise.all([
  check('types', bin('tsc'), ['--noEmit']),
  check('lint', bin('biome'), ['check', '--diagnostic-level=warn', '--error-on-warnings']),
  check("packages are those that Expo's version expects", bin('expo'), ['install', '--check'], {
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
  }),
  check('unit and backend tests', bin('jest'), ['--selectProjects', 'app', 'backend', '--maxWorkers=4']),
])

const android = 'dist-android'
buildApp()
results.push(
  ...(await Promise.all([
    check('browser journeys', bin('jest'), ['--selectProjects', 'journeys', '--maxWorkers=4'], {
      CHROMIUM: chromium,
    }),
    check('Android bundle', bin('expo'), ['export', '--platform', 'android', '--output-dir', android], {
      CI: '1',
      EXPO_OFFLINE: '1',
      EXPO_NO_TELEMETRY: '1',
    }),
  ])),
)
// The bundle is made only to see that it can be; `force` keeps this quiet if the export left no
// folder.
rmSync(`${root}/${android}`, { recursive: true, force: true })

const failed = results.filter(result => !result.passed)
for (const { name } of failed) console.log(`FAILED: ${name}`)
console.log(`${results.length - failed.length} passed, ${failed.length} failed`)
// Any failure gives 1, so a calling script or CI job sees it.
process.exit(failed.length ? 1 : 0)
