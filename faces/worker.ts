import { type Answer, answer } from './answer'

/** The process that looks at pictures, so that nothing else waits for it. Ends with the one that started it. */

process.on('message', async ({ id, body }: { id: number; body: Uint8Array }) => {
  const reply = await answer(body).catch((error): Answer => {
    console.error('Face matching:', error)
    return { status: 500, json: { error: 'The picture could not be looked at.' } }
  })
  process.send?.({ id, reply })
})
process.on('disconnect', () => process.exit())
