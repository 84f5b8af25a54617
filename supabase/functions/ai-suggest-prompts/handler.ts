/*
 * Asks the model to rewrite the assistant's prompt in the light of its good and bad ratings, and
 * stores the answer as a suggestion row. The current prompt stays as it is here. The caller's id
 * is used both for counting the request and as the row's creator.
 */
import { callBackend, callProcedure } from '../_shared/databaseOnly.ts'
import { answered, complete, countRequest, Refusal } from '../_shared/languageModel.ts'
import { staffOnly } from '../_shared/staffOnly.ts'

const EDITOR = `You improve the system prompt of Tethervow AI, the assistant of a social network around publicly registered relationships. You are given the current prompt and how members rated the assistant's replies. Write a better whole prompt, of no more than 800 words. Answer with the prompt alone, then a line that says only "WHY:", then one or two sentences on what you changed and why.`

/** Has the model suggest a better prompt for the assistant: `{}` → `{ success, error? }`. It waits for a decision. */
export default staffOnly('super_admin', 'Only Super Admins can change settings', (_body, member, env) =>
  answered(async () => {
    // Comes before the model call, so an attempt that yields nothing usable has been counted too.
    await countRequest(env, { member, kind: 'suggestion', anHour: 30 })
    const { prompt, good, bad } = await callProcedure(env, 'get_prompt_record', {})
    const text = await complete(env, {
      model: 'gpt-4o-mini',
      messages: [
        { role: 'system', content: EDITOR },
        {
          role: 'user',
          content: `Good ratings: ${good}\nBad ratings: ${bad}\n\nCurrent prompt:\n${prompt ?? '(none yet)'}`,
        },
      ],
      temperature: 0.7,
      max_tokens: 2000,
    })
    // "Be kind.\nWHY: Shorter." gives "Be kind.\n" and " Shorter."; without a WHY line the whole
    // text is the prompt and the rationale is stored as null.
    const [suggested = '', ...rationale] = text.split(/^\s*WHY:/m)
    if (!suggested.trim()) throw new Refusal('The model suggested nothing.')
    await callBackend(env, 'POST', '/rest/v1/ai_prompt_suggestions', {
      suggested_prompt: suggested.trim().slice(0, 20_000),
      rationale: rationale.join(' ').trim().slice(0, 5000) || null,
      stats: { good, bad },
      created_by: member,
    })
    return {}
  }),
)
