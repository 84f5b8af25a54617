import type { Role } from '#/state/records'

const ranks: Record<Role, number> = { user: 0, moderator: 1, admin: 2, super_admin: 3 }

/** Whether the role has at least the rights of the required one. Decides only what is shown; the backend checks. */
export const isAtLeast = (role: Role | undefined, required: Role) =>
  role !== undefined && ranks[role] >= ranks[required]
