import type { Caller } from './platform'

/** How many connections one member holds at the same time. */
const AT_ONCE = 4
/** How many more of their requests may wait. */
const MOST_WAITING = 200

/** More of a member's requests wait than the backend keeps. Protocols answer 429. */
export class TooManyRequests extends Error {
  constructor() {
    super('Too many requests at once')
  }
}

/** Lets each member hold only a few of the database's connections, so that whoever asks for much delays nobody else. */
export class Turns {
  private readonly members = new Map<string, { running: number; waiting: (() => void)[] }>()

  async take<T>({ role, claims }: Caller, work: () => Promise<T>): Promise<T> {
    if (role !== 'authenticated' || !claims.sub) return work()
    const member = this.members.get(claims.sub) ?? { running: 0, waiting: [] }
    this.members.set(claims.sub, member)
    if (member.running < AT_ONCE) member.running += 1
    else if (member.waiting.length >= MOST_WAITING) throw new TooManyRequests()
    else await new Promise<void>(resolve => member.waiting.push(resolve))
    try {
      return await work()
    } finally {
      // Whoever waited longest takes over the place, so the number that run stays the same.
      const next = member.waiting.shift()
      if (next) next()
      else member.running -= 1
      if (!member.running) this.members.delete(claims.sub)
    }
  }
}
