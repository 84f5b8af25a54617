/*
 * Sets up the first accounts of a local installation and reports which of their sign-ins still
 * work. The row first_admin_email in private.settings decides the path. Without it, the sign-ins
 * are read from a file or made, the accounts are created through the service client, and the row
 * is written. With it, the passwords in the file are only compared with the hashes in the
 * database.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { passwordMatches } from '../local/auth/passwords'
import type { Backend } from '../local/backend'
import type { Database } from '../src/lib/database.types'
import { professionalEmails } from './samples/professionals'
import { addSamples } from './samples/samples'

interface SignIn {
  email: string
  password: string
}

interface People {
  member: SignIn
  admin: SignIn
  /** The sample professionals share one password. */
  professionals?: { emails: string[]; password: string }
}

/**
 * The accounts of a fresh local installation. Their passwords are made here, so no two installations share them. Answers
 * with those that still open: people change their passwords, and another database has other people.
 */
export async function firstPeople(
  backend: Backend,
  dataDir: string,
  withSamples: boolean,
): Promise<Partial<People>> {
  const file = path.join(dataDir, 'sign-ins.json')
  const { pool, keys, url } = backend.platform
  const known = await pool.query(`select from private.settings where name = 'first_admin_email'`)
  // Without the file nothing is known about the passwords. Calling keptSignIns here would write
  // new ones that belong to no account.
  if (known.rowCount) return existsSync(file) ? thoseThatOpen(backend, keptSignIns(file)) : {}
  // If an earlier start was cut short, this gives the same passwords again, so they fit the
  // accounts it had already made.
  const people = keptSignIns(file)

  const service = createClient<Database>(url(), keys.service, { auth: { persistSession: false } })
  const add = async (signIn: SignIn, fullName: string, phone: string) => {
    // The select list can be empty, as only the number of rows counts. Accounts from an earlier
    // try are passed over.
    const there = await pool.query('select from auth.users where email = $1', [signIn.email])
    if (!there.rowCount) await addPerson(service, { ...signIn, fullName, phone })
  }
  await add(people.member, 'Robin Ashdown', '+15550100001')
  await add(people.admin, 'Ada Keeper', '+15550100002')
  // The order matters: the samples are given the member's address, and the professionals need
  // their accounts before they can get a password.
  if (withSamples) {
    await addSamples(backend, people.member.email)
    await openProfessionals(backend, service, people)
  }
  // Last, so that a start that was cut short is made up for by the next one.
  await pool.query(`insert into private.settings (name, value) values ('first_admin_email', $1)`, [
    people.admin.email,
  ])
  // The file lists the professionals in either case, but without samples no accounts were made for
  // them here.
  return withSamples ? people : { member: people.member, admin: people.admin }
}

/** Gives the sample professionals their password, and lets them in without a form in between. */
async function openProfessionals(backend: Backend, service: Service, { professionals }: People) {
  if (!professionals) return
  const { rows } = await backend.platform.pool.query('select id from auth.users where email = any ($1)', [
    professionals.emails,
  ])
  // An error here also keeps first_admin_email from being written, so the next start tries again.
  for (const { id } of rows) {
    const { error } = await service.auth.admin.updateUserById(id, { password: professionals.password })
    if (error) throw error
    await acceptDocuments(service, id)
  }
}

async function thoseThatOpen(
  { platform }: Backend,
  { member, admin, professionals }: People,
): Promise<Partial<People>> {
  // An address without an account has no row, and its hash is then undefined.
  const opens = async ({ email, password }: SignIn) => {
    const { rows } = await platform.pool.query('select encrypted_password from auth.users where email = $1', [
      email,
    ])
    return passwordMatches(password, rows[0]?.encrypted_password)
  }
  const [memberOpens, adminOpens] = await Promise.all([opens(member), opens(admin)])
  // Without professionals the list is empty, so nothing is checked and the answer leaves them out.
  const { emails = [], password = '' } = professionals ?? {}
  const open = await Promise.all(emails.map(email => opens({ email, password })))
  // Results stand in the order of the addresses: true, false, true keeps the first and the third.
  const left = emails.filter((_, place) => open[place])
  // Spreading false or 0 adds no key, so a sign-in that no longer opens is absent from the answer.
  return {
    ...(memberOpens && { member }),
    ...(adminOpens && { admin }),
    ...(left.length && { professionals: { emails: left, password } }),
  }
}

/**
 * Makes the passwords only while there is no file; after that, the file decides.
 */
function keptSignIns(file: string): People {
  if (!existsSync(file)) {
    const people = {
      member: { email: 'robin@example.com', password: newPassword() },
      admin: { email: 'admin@example.com', password: newPassword() },
      professionals: { emails: professionalEmails, password: newPassword() },
    }
    // The passwords are in plain text, so only the file's owner may read or write it.
    writeFileSync(file, JSON.stringify(people, null, 2), { mode: 0o600 })
  }
  return JSON.parse(readFileSync(file, 'utf8'))
}

type Service = ReturnType<typeof createClient<Database>>

/** A member who has confirmed the address, accepted the terms and been welcomed. */
export async function addPerson(service: Service, person: SignIn & { fullName: string; phone: string }) {
  // With email_confirm the address counts as confirmed, and nobody has to answer a message first.
  const { data, error } = await service.auth.admin.createUser({
    email: person.email,
    password: person.password,
    email_confirm: true,
    user_metadata: { full_name: person.fullName, phone_number: person.phone },
  })
  if (error) throw error
  const id = data.user.id
  // Both rows are updated, not inserted, so they have to exist once the user does. The client
  // reports a failed query in its result; throwOnError makes it reject, which ends the whole step.
  await Promise.all([
    service.from('profiles').update({ is_verified: true }).eq('id', id).throwOnError(),
    service
      .from('user_onboarding_data')
      .update({ has_completed_onboarding: true })
      .eq('user_id', id)
      .throwOnError(),
    acceptDocuments(service, id),
  ])
  return id
}

async function acceptDocuments(service: Service, id: string) {
  const { data } = await service
    .from('legal_documents')
    .select('id, version')
    .eq('is_required', true)
    .throwOnError()
  // Each required document gets a row with the version that was read just now, so the acceptance
  // is tied to that version.
  await service
    .from('user_legal_acceptances')
    .insert(
      data.map(document => ({
        user_id: id,
        document_id: document.id,
        document_version: document.version,
        context: 'signup',
      })),
    )
    .throwOnError()
}

/**
 * 9 bytes make exactly 12 characters of base64url, without padding.
 */
const newPassword = () => randomBytes(9).toString('base64url')
