/*
 * Checks the prompt, counts the request, has the provider draw one picture and uploads it, in that
 * order. A refusal thrown at one step keeps the later ones from running, so the member gets an
 * address only for a picture that was stored.
 */
import { Buffer } from 'node:buffer'
import { type Env, publishableKey } from '../_shared/keys.ts'
import { answered, askProvider, countRequest, Refusal } from '../_shared/languageModel.ts'
import { memberOnly } from '../_shared/memberOnly.ts'

const LONGEST_PROMPT = 4000

/**
 * Draws a picture for a member and stores it as theirs: `{ prompt }` → `{ success, imageUrl, error? }`. The provider's
 * own address would be gone within the hour.
 */
export default memberOnly(({ prompt }, member, env, authorization) =>
  answered(async () => {
    // Comes before the count, so an invalid prompt uses up none of the hour's ten. 4000 characters
    // still pass, 4001 don't.
    if (typeof prompt !== 'string' || !prompt.trim() || prompt.length > LONGEST_PROMPT) {
      throw new Refusal('The request is not valid.')
    }
    await countRequest(env, { member, kind: 'picture', anHour: 10 })
    const answer = await askProvider(env, 'images/generations', {
      model: 'dall-e-3',
      prompt,
      n: 1,
      size: '1024x1024',
      quality: 'standard',
      response_format: 'b64_json',
    })
    const picture = answer.data?.[0]?.b64_json
    if (typeof picture !== 'string' || !picture) throw new Refusal('The model drew no picture.')
    return { imageUrl: await store(Buffer.from(picture, 'base64'), env, authorization) }
  }),
)

async function store(picture: Buffer<ArrayBuffer>, env: Env, authorization: string): Promise<string> {
  const place = `media/ai-generated/${crypto.randomUUID()}.png`
  // Sent with the member's own authorization and the publishable key, not with the backend's key.
  const response = await fetch(`${env.SUPABASE_URL}/storage/v1/object/${place}`, {
    method: 'POST',
    headers: { apikey: publishableKey(env), authorization, 'content-type': 'image/png' },
    body: picture,
  })
  if (!response.ok) {
    console.error(`A picture could not be stored: ${response.status} ${await response.text()}`)
    throw new Refusal('The picture could not be stored.')
  }
  // Reading goes through `/object/public/`, unlike the upload.
  return `${env.SUPABASE_URL}/storage/v1/object/public/${place}`
}
