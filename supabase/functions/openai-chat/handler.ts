import { answered, complete, countRequest, Refusal, readMessages, within } from '../_shared/languageModel.ts'
import { memberOnly } from '../_shared/memberOnly.ts'
import { toPlainText } from '../_shared/plainText.ts'
import { isStaff } from '../_shared/staffOnly.ts'

/**
 * Writes a document for a member: `{ messages, temperature, max_tokens }` → `{ success, message, error? }`. Super admins
 * can give the provider's `key` to try, which is not stored.
 */
export default memberOnly(({ messages, temperature, max_tokens, key }, member, env) =>
  answered(async () => {
    const asked = readMessages(messages)
    await countRequest(env, { member, kind: 'document', anHour: 20 })
    const triedKey = typeof key === 'string' ? key.trim() : ''
    if (triedKey && !(await isStaff(env, member, 'super_admin'))) {
      throw new Refusal('Only Super Admins can try a key')
    }
    const request = {
      model: 'gpt-4o-mini',
      messages: asked,
      temperature: within(temperature, 0, 1),
      max_tokens: within(max_tokens, 1, 2000),
    }
    return { message: toPlainText(await complete(env, request, triedKey)) }
  }),
)
