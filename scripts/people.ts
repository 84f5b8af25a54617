import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import type { Backend } from '../local/backend'
import type { Database } from '../src/lib/database.types'

interface SignIn {
  email: string
  password: string
}

/** The accounts of a fresh local installation. Their passwords are made here, so no two installations share them. */
export async function firstPeople(
  backend: Backend,
  dataDir: string,
): Promise<{ member: SignIn; admin: SignIn }> {
  const file = path.join(dataDir, 'sign-ins.json')
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8'))

  const people = {
    member: { email: 'robin@example.com', password: newPassword() },
    admin: { email: 'admin@example.com', password: newPassword() },
  }
  const { pool, keys, url } = backend.platform
  await pool.query(
    `insert into private.settings (name, value) values ('first_admin_email', $1) on conflict (name) do nothing`,
    [people.admin.email],
  )
  const service = createClient<Database>(url(), keys.service, { auth: { persistSession: false } })
  await addPerson(service, { ...people.member, fullName: 'Robin Ashdown', phone: '+15550100001' })
  await addPerson(service, { ...people.admin, fullName: 'Ada Keeper', phone: '+15550100002' })
  writeFileSync(file, JSON.stringify(people, null, 2), { mode: 0o600 })
  return people
}

type Service = ReturnType<typeof createClient<Database>>

/** A member who has confirmed the address and been welcomed. */
export async function addPerson(service: Service, person: SignIn & { fullName: string; phone: string }) {
  const { data, error } = await service.auth.admin.createUser({
    email: person.email,
    password: person.password,
    email_confirm: true,
    user_metadata: { full_name: person.fullName, phone_number: person.phone },
  })
  if (error) throw error
  const id = data.user.id
  const writes = await Promise.all([
    service.from('profiles').update({ is_verified: true }).eq('id', id),
    service.from('user_onboarding_data').update({ has_completed_onboarding: true }).eq('user_id', id),
  ])
  for (const write of writes) if (write.error) throw write.error
  return id
}

const newPassword = () => randomBytes(9).toString('base64url')
