/*
 * Runs the bundler and the server side by side, joined by BUNDLER_URL, which carries the port that
 * the bundler was given. A change in one of the watched folders restarts only the server.
 */
import { spawn } from 'node:child_process'
import { bin, install, root } from './prepare.mjs'

install()
const environment = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' }
const bundler = process.env.BUNDLER_PORT ?? '8081'
const children = [
  spawn(bin('expo'), ['start', '--port', bundler], { cwd: root, stdio: 'inherit', env: environment }),
  spawn(
    process.execPath,
    [
      '--import',
      'tsx',
      '--watch-path=local',
      '--watch-path=web',
      '--watch-path=scripts',
      '--watch-path=supabase',
      'scripts/serve.ts',
    ],
    {
      cwd: root,
      stdio: 'inherit',
      env: { ...environment, BUNDLER_URL: `http://localhost:${bundler}` },
    },
  ),
]
const stop = () => {
  for (const child of children) child.kill('SIGINT')
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
// If one ends, the other is stopped too, and the script itself ends once both are gone.
for (const child of children) child.on('exit', stop)
