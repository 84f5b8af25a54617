/*
 * Prepares the app and then runs the server as a child process, passing signals down and the exit
 * code up.
 */
import { spawn } from 'node:child_process'
import path from 'node:path'
import { endStart } from '../local/cannotStart.js'
import { holdDataFolder } from '../local/dataFolder.js'
import { refuseUsedPort } from '../local/freePort.js'
import { buildApp, install, root } from './prepare.mjs'

try {
  // Before anything is built: a server that runs already serves the files that a build replaces.
  const folder = path.resolve(root, process.env.DATA_DIR || '.data')
  // With a SUPABASE_URL no data folder is held, so there is nothing to let go of.
  const letGo = process.env.SUPABASE_URL ? () => {} : await holdDataFolder(folder)
  await refuseUsedPort(Number(process.env.PORT || 8080))
  install()
  buildApp()
  letGo()
} catch (error) {
  endStart(error)
}
const server = spawn(process.execPath, ['--import', 'tsx', 'scripts/serve.ts'], {
  cwd: root,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
// The code is null when a signal ended the server, which counts here as a normal stop.
server.on('exit', code => process.exit(code ?? 0))
