import { Buffer } from 'node:buffer'
import { callBackend, callProcedure, type Env } from '../_shared/databaseOnly.ts'
import { asBackend } from '../_shared/keys.ts'
import { staffOnly } from '../_shared/staffOnly.ts'
import { type SamplePerson, samplePeople } from './people.ts'
import { portraits } from './portraits.ts'
import { profiles } from './profiles.ts'

interface Result {
  email: string
  status: 'created' | 'exists' | 'error'
  error?: string
}

/**
 * Adds those of the sample members who are missing:
 * `{}` → `{ success, message, results, errorDetails? }`
 */
export default staffOnly('admin', 'Only admins can add sample members.', async (_body, _member, env) => {
  // One after the other: each password costs the auth service a moment of hard work.
  const results: Result[] = []
  for (const person of samplePeople) results.push(await add(person, env))

  const count = (status: Result['status']) => results.filter(one => one.status === status).length
  const failed = results.filter(one => one.status === 'error')
  const [added, there] = [count('created'), count('exists')]
  return {
    success: failed.length === 0,
    message: [
      `Sample members added: ${added}.`,
      there && `There already: ${there}.`,
      failed.length && `Failed: ${failed.length}.`,
    ]
      .filter(Boolean)
      .join(' '),
    ...(failed.length && { errorDetails: failed.map(({ email, error }) => `${email}: ${error}`).join('\n') }),
    results,
  }
})

async function add(person: SamplePerson, env: Env): Promise<Result> {
  const { email } = person
  try {
    const known = await find(email, env)
    if (known?.is_sample_user) return { email, status: 'exists' }
    // One without the mark was left unfinished, or another admin is adding it at this moment.
    const id = known?.id ?? (await createAccount(person, env)) ?? (await find(email, env))?.id
    if (!id) throw new Error('The account could not be made.')
    const picture = await storePicture(id, person, env)
    const { city, country, age } = person
    const profile = { ...profiles[person.fullName], location_city: city, location_country: country, age }
    const isNew = await callProcedure(env, 'finish_sample_member', { member: id, picture, profile })
    return { email, status: isNew ? 'created' : 'exists' }
  } catch (error) {
    console.error(`Sample member ${email}:`, error)
    return { email, status: 'error', error: (error as Error).message }
  }
}

async function find(email: string, env: Env): Promise<{ id: string; is_sample_user: boolean } | undefined> {
  const path = `/rest/v1/users?select=id,is_sample_user&email=eq.${encodeURIComponent(email)}`
  return (await (await callBackend(env, 'GET', path)).json())[0]
}

/** Nobody learns the password. Nothing where the address has an account by now. */
async function createAccount(
  { email, fullName, phone }: SamplePerson,
  env: Env,
): Promise<string | undefined> {
  // Ends with one of each kind of sign that the auth service may ask for.
  const password = `${Buffer.from(crypto.getRandomValues(new Uint8Array(32))).toString('base64url')}aA1!`
  const response = await fetch(`${env.SUPABASE_URL}/auth/v1/admin/users`, {
    method: 'POST',
    headers: asBackend(env),
    body: JSON.stringify({
      email,
      password,
      email_confirm: true,
      user_metadata: { full_name: fullName, phone_number: phone },
      // Members can't write this, so nobody who took the address is mistaken for a sample.
      app_metadata: { is_sample: true },
    }),
  })
  if (response.status === 422) return undefined
  if (!response.ok) throw new Error(`The auth service answered ${response.status}.`)
  return (await response.json()).id
}

async function storePicture(id: string, { fullName }: SamplePerson, env: Env): Promise<string> {
  const place = `media/dating/${id}/portrait.webp`
  const response = await fetch(`${env.SUPABASE_URL}/storage/v1/object/${place}`, {
    method: 'POST',
    headers: { ...asBackend(env), 'content-type': 'image/webp', 'x-upsert': 'true' },
    body: Buffer.from(portraits[fullName] ?? '', 'base64'),
  })
  if (!response.ok) throw new Error(`The picture could not be stored: ${response.status}.`)
  return `${env.SUPABASE_URL}/storage/v1/object/public/${place}`
}
