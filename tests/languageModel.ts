import { Hono } from 'hono'
import { listen } from '../local/http'

interface Asked {
  path: string
  key: string | undefined
  body: { messages?: { role: string; content: string }[]; prompt?: string; model: string }
}

/** One white point. */
const PICTURE = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGP4//8/AAX+Av4N70a4AAAAAElFTkSuQmCC'

/**
 * Speaks the protocol of the language model's provider. It says what `answer` gives, or fails where that throws, and
 * accepts every key but "sk-wrong".
 */
export async function startLanguageModel() {
  const asked: Asked[] = []
  const model = {
    asked,
    answer: (_text: string): string | Promise<string> => 'I see.',
    url: '',
    /** Why no picture is drawn, in the provider's words. */
    refusePicture: undefined as string | undefined,
    // Reads `server` only when called, which is why it may stand above the line that creates it.
    stop: () => server.stop(),
  }
  const app = new Hono()
  app.use(async (c, next) => {
    const isWrong = c.req.header('authorization') === 'Bearer sk-wrong'
    return isWrong ? c.json({ error: { code: 'invalid_api_key' } }, 401) : next()
  })
  const note = async (c: import('hono').Context) => {
    const body = await c.req.json()
    // Noted before the reply is made, so a request whose `answer` throws is still listed; one with
    // the wrong key is not.
    asked.push({ path: c.req.path, key: c.req.header('authorization'), body })
    return body
  }
  app.post('/v1/chat/completions', async c => {
    const { messages } = await note(c)
    const content = await model.answer(messages.at(-1).content)
    return c.json({ choices: [{ message: { role: 'assistant', content } }] })
  })
  app.post('/v1/images/generations', async c => {
    await note(c)
    if (model.refusePicture) return c.json({ error: { code: model.refusePicture } }, 400)
    return c.json({ data: [{ b64_json: PICTURE }] })
  })
  // Whatever a handler throws, such as an error from `answer`, reaches the caller as a rate limit.
  app.onError((_error, c) => c.json({ error: { code: 'rate_limit_exceeded' } }, 429))
  const server = await listen(app, { upgrade: () => false }, 0, '127.0.0.1')
  model.url = `http://127.0.0.1:${server.port}/v1`
  return model
}

export type LanguageModel = Awaited<ReturnType<typeof startLanguageModel>>
