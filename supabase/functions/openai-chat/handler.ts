import { answered, complete, countRequest, readMessages, within } from '../_shared/languageModel.ts'
import { memberOnly } from '../_shared/memberOnly.ts'

/** Writes a document for a member: `{ messages, temperature, max_tokens }` → `{ success, message, error? }`. */
export default memberOnly(({ messages, temperature, max_tokens }, member, env) =>
  answered(async () => {
    const asked = readMessages(messages)
    await countRequest(env, { member, kind: 'document', anHour: 20 })
    const message = await complete(env, {
      model: 'gpt-4o-mini',
      messages: asked,
      temperature: within(temperature, 0, 1),
      max_tokens: within(max_tokens, 1, 2000),
    })
    return { message }
  }),
)
