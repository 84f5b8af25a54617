import { callBackend } from './databaseOnly.ts'
import type { Env } from './keys.ts'
import { memberOnly, type Work } from './memberOnly.ts'

type StaffRole = 'moderator' | 'admin' | 'super_admin'

const ranks: StaffRole[] = ['moderator', 'admin', 'super_admin']

/** Whether a member has at least this role. A banned one has none. */
export async function isStaff(env: Env, member: string, atLeast: StaffRole): Promise<boolean> {
  const roles = ranks.slice(ranks.indexOf(atLeast)).join(',')
  const path = `/rest/v1/users?select=id&id=eq.${member}&role=in.(${roles})&banned_at=is.null`
  return (await (await callBackend(env, 'GET', path)).json()).length === 1
}

/** A function for staff of at least this role. Everybody else is answered 403 with the reason. */
export const staffOnly = (atLeast: StaffRole, refusal: string, work: Work) =>
  memberOnly(work, async (member, env) => ((await isStaff(env, member, atLeast)) ? undefined : refusal))
