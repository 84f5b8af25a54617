import path from 'node:path'
import { endStart } from '../local/cannotStart'
import { listen } from '../local/http'
import { hostedSite } from './hosted'
import { readSettings, WrongSetting } from './settings'

/** What `npm run build` makes one file of: the web server alone, with the built app in the folder beside it. */
async function serve() {
  const settings = readSettings(process.env)
  const { PORT, SUPABASE_URL } = settings
  if (!SUPABASE_URL) {
    throw new WrongSetting('The setting SUPABASE_URL is missing: this server needs a hosted project.')
  }
  const distDir = process.env.DIST_DIR || path.join(__dirname, 'app')
  const { app } = hostedSite({ ...settings, SUPABASE_URL }, distDir)
  const server = await listen(app, { upgrade: () => false }, PORT)
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.once(signal, async () => {
      await server.stop()
      process.exit(0)
    })
  }
  console.log(`Tethervow answers on port ${PORT}.`)
}

serve().catch(endStart)
