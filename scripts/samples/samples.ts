import { readFileSync } from 'node:fs'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import type { PoolClient } from 'pg'
import sharp from 'sharp'
import type { Backend } from '../../local/backend'
import { addAds } from './ads'
import { addDaters } from './dating'
import { addFeed } from './feed'
import { addMessages } from './messaging'
import { type Name, people } from './people'
import { portrait } from './portrait'
import { addProfessionals } from './professionals'
import { addFollows } from './profiles'
import { addReels } from './reels'
import { addCouples } from './registry'
import { addStories } from './stories'

/** What each area adds, one after the other. A new area has a file of its own here. */
const areas = [
  addCouples,
  addFollows,
  addFeed,
  addReels,
  addStories,
  addMessages,
  addProfessionals,
  addDaters,
  addAds,
]

export interface Samples {
  /** Passes row-level security. Everything is written in one transaction. */
  sql: PoolClient['query']
  idOf: Record<Name, string>
  /**
   * The address of a file in `pictures` ("rings.svg"), which is the member's who has it first. A picture goes with what
   * it belongs to: something else that shows it takes it under another name.
   */
  file(name: string, owner: Name, as?: string): Promise<string>
}

/**
 * A small community for a new installation, so that its first member finds somebody there. Everybody in it but Robin is
 * marked as a sample, and nobody but him and the professionals gets a password.
 */
export async function addSamples(backend: Backend, robinsEmail: string) {
  const { pool, keys, url } = backend.platform
  const bucket = createClient(url(), keys.service, { auth: { persistSession: false } }).storage.from('media')
  const names = Object.keys(people) as Name[]

  const upload = async (name: string, bytes: Buffer, contentType: string) => {
    const { error } = await bucket.upload(`samples/${name}`, bytes, { contentType, upsert: true })
    if (error) throw error
    return bucket.getPublicUrl(`samples/${name}`).data.publicUrl
  }
  const portraits = await Promise.all(
    names.map(async name => {
      const picture = await sharp(Buffer.from(portrait(people[name].looks)))
        .webp()
        .toBuffer()
      return upload(`${name}.webp`, picture, 'image/webp')
    }),
  )

  const client = await pool.connect()
  const sql = client.query.bind(client) as PoolClient['query']
  const give = (name: string, owner: string) =>
    sql(`update storage.objects set owner_id = $2 where bucket_id = 'media' and name = $1`, [
      `samples/${name}`,
      owner,
    ])
  try {
    await sql('begin')
    // A start that was cut short may have come this far.
    const { rowCount } = await sql('select from public.users where is_sample_user limit 1')
    if (rowCount) return

    const idOf = {} as Samples['idOf']
    for (const [index, name] of names.entries()) {
      idOf[name] = name === 'robin' ? await findMember(sql, robinsEmail) : await addMember(sql, name, index)
      await sql('update public.users set profile_picture = $2 where id = $1', [idOf[name], portraits[index]])
      await give(`${name}.webp`, idOf[name])
    }
    const addresses = new Map<string, string>()
    const file: Samples['file'] = async (name, owner, as = name) => {
      const known = addresses.get(as)
      if (known) return known
      const source = readFileSync(path.join(__dirname, 'pictures', name))
      const isDrawing = name.endsWith('.svg')
      const stored = isDrawing ? as.replace('.svg', '.webp') : as
      const bytes = isDrawing ? await sharp(source).webp().toBuffer() : source
      const address = await upload(stored, bytes, stored.endsWith('.mp4') ? 'video/mp4' : 'image/webp')
      await give(stored, idOf[owner])
      addresses.set(as, address)
      return address
    }
    for (const add of areas) await add({ sql, idOf, file })
    await sql('commit')
  } finally {
    await sql('rollback')
    client.release()
  }
}

async function findMember(sql: Samples['sql'], email: string): Promise<string> {
  const { rows } = await sql('select id from public.users where email = $1', [email])
  return rows[0].id
}

async function addMember(sql: Samples['sql'], name: Name, index: number): Promise<string> {
  const { fullName } = people[name]
  const { rows } = await sql(
    `insert into auth.users (id, email, email_confirmed_at, raw_user_meta_data)
     values (gen_random_uuid(), $1, now(), $2) returning id`,
    [`${name}@example.com`, { full_name: fullName, phone_number: `+1555010${1100 + index}` }],
  )
  const id: string = rows[0].id
  await sql(
    `update public.users set is_sample_user = true, phone_verified = true, email_verified = true,
       created_at = now() - interval '90 days' where id = $1`,
    [id],
  )
  await sql('update public.profiles set is_verified = true where id = $1', [id])
  await sql('update public.user_onboarding_data set has_completed_onboarding = true where user_id = $1', [id])
  return id
}
