/*
 * Starts the product from the environment's settings and prints the addresses and sign-ins that
 * someone needs to use it. The port is checked before anything is started. The rows of output are
 * gathered in `lines` and printed together at the end, with the local backend's details only where
 * there is one. Failures on the way go to `endStart`.
 */
import { networkInterfaces } from 'node:os'
import WebSocket from 'ws'
import { endStart } from '../local/cannotStart'
import { refuseUsedPort } from '../local/freePort'
import { readSettings } from '../web/settings'
import { firstPeople } from './people'
import { startProduct } from './product'

// Fills the global in only where the runtime has none, so a built-in WebSocket is kept.
globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket

async function serve() {
  const settings = readSettings(process.env)
  await refuseUsedPort(settings.PORT)
  const product = await startProduct(settings)
  let stopping = false
  const stop = async () => {
    // A second Ctrl+C while the product is still stopping does nothing, so `product.stop` runs
    // once and can finish.
    if (stopping) return
    stopping = true
    await product.stop()
    process.exit(0)
  }
  process.on('SIGINT', stop)
  process.on('SIGTERM', stop)

  const lines = [['Tethervow', product.url]]
  const phone = addressOnNetwork()
  if (phone) lines.push(['On a phone in this network', `http://${phone}:${product.port}`])
  if (product.local) {
    const { backend, mailbox } = product.local
    // Awaited before the output, as the sign-ins printed below come from it. Each of them may be
    // absent, and its line is then left out.
    const people = await firstPeople(backend, settings.DATA_DIR, settings.SAMPLES === 'on')
    lines.push(
      ['Mailbox', `${product.url}/mailbox?key=${mailbox.key}`],
      ['Publishable key', backend.platform.keys.publishable],
      ['Database', `psql "${backend.databaseAddress}"`],
    )
    const { member, admin, professionals } = people
    if (member) lines.push(['A member', `${member.email}  ${member.password}`])
    if (professionals) {
      // Live help offers them while somebody is signed in as them.
      lines.push(['Professionals', `${professionals.emails.join(', ')}  ${professionals.password}`])
    }
    if (admin) lines.push(['The super admin', `${admin.email}  ${admin.password}`])
  }
  // Pads the labels to the longest one, so that the values line up in a column.
  const width = Math.max(...lines.map(([name = '']) => name.length))
  console.log(`\n${lines.map(([name = '', value]) => `  ${name.padEnd(width)}  ${value}`).join('\n')}\n`)
}

function addressOnNetwork(): string | undefined {
  // Takes the first IPv4 address that isn't loopback. Without a network there is none, and the
  // line for the phone is dropped.
  return Object.values(networkInterfaces())
    .flat()
    .find(address => address && address.family === 'IPv4' && !address.internal)?.address
}

serve().catch(endStart)
