/*
 * Serves the face service on its own port until a signal stops it.
 */
import { faceService } from '../faces/service'
import { endStart } from '../local/cannotStart'
import { listen } from '../local/http'
import { readSettings, WrongSetting } from '../web/settings'

/** The face service by itself, for a hosted project. */
async function serve() {
  const { PORT, FACES_KEY } = readSettings(process.env)
  // Checked before listening, so the service never answers without a key.
  if (!FACES_KEY)
    throw new WrongSetting('The setting FACES_KEY is missing: callers prove themselves with it.')
  const faces = faceService(FACES_KEY)
  const server = await listen(faces.app, { upgrade: () => false }, PORT)
  for (const signal of ['SIGINT', 'SIGTERM']) {
    // `once` drops the handler after the first signal, so a second one of the same kind ends the
    // process at once.
    process.once(signal, async () => {
      await server.stop()
      faces.stop()
      process.exit(0)
    })
  }
  console.log(`The face service answers on port ${PORT}.`)
}

serve().catch(endStart)
