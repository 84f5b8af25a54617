import { answered, complete, countRequest, readMessages, within } from '../_shared/languageModel.ts'
import { memberOnly } from '../_shared/memberOnly.ts'

/**
 * What a conversation tells about its member, as JSON in `message`:
 * `{ messages, temperature, max_tokens }` → `{ success, message, error? }`.
 */
export default memberOnly(({ messages, temperature, max_tokens }, member, env) =>
  answered(async () => {
    const asked = readMessages(messages)
    await countRequest(env, { member, kind: 'traits', anHour: 100 })
    const message = await complete(env, {
      model: 'gpt-3.5-turbo',
      messages: asked,
      temperature: within(temperature, 0, 1),
      max_tokens: within(max_tokens, 1, 500),
    })
    return { message }
  }),
)
