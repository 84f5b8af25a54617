import type { Caller } from './platform'

/** How many connections one member holds at the same time. */
const AT_ONCE = 4
/** How many more of their requests may wait. */
const MOST_WAITING = 200
/** How many connections all members hold together; the others are for the backend's own work. */
const FOR_MEMBERS = 16
/** How many of these may be second and further ones. The others wait for whoever holds none yet. */
const FOR_FURTHER = 10
/** How many of these go to members who keep the database busy. */
const FOR_BUSY_MEMBERS = 6
/** Busy is whoever used this much of the database's time lately, in milliseconds. */
const BUSY = 1500
/** After this long, half of what a member used is forgotten. */
const HALF_FORGOTTEN_AFTER = 10_000

interface Member {
  running: number
  waiting: (() => void)[]
  /** How long their requests kept connections lately, in milliseconds. */
  used: number
}

/** More of a member's requests wait than the backend keeps. Protocols answer 429. */
export class TooManyRequests extends Error {
  constructor() {
    super('Too many requests at once')
  }
}

/**
 * Shares the database's connections among the members. Whoever asks for much, or for what takes long, waits for it
 * longer and delays nobody else: the next free connection goes to whoever used the least.
 */
export class Turns {
  private readonly members = new Map<string, Member>()
  private readonly waiting = new Set<Member>()
  private running = 0
  private forgotAt = Date.now()

  async take<T>({ role, claims }: Caller, work: () => Promise<T>): Promise<T> {
    if (role !== 'authenticated' || !claims.sub) return work()
    this.forget()
    const member = this.members.get(claims.sub) ?? { running: 0, waiting: [], used: 0 }
    this.members.set(claims.sub, member)
    if (member.waiting.length >= MOST_WAITING) throw new TooManyRequests()
    await new Promise<void>(resolve => {
      member.waiting.push(resolve)
      this.waiting.add(member)
      this.startNext()
    })
    const began = Date.now()
    try {
      return await work()
    } finally {
      member.used += Date.now() - began
      member.running -= 1
      this.running -= 1
      this.startNext()
    }
  }

  private startNext() {
    while (this.running < FOR_MEMBERS) {
      let next: Member | undefined
      for (const member of this.waiting) {
        if (this.mayRun(member) && (!next || member.used < next.used)) next = member
      }
      if (!next) return
      next.running += 1
      this.running += 1
      next.waiting.shift()?.()
      if (next.waiting.length === 0) this.waiting.delete(next)
    }
  }

  private mayRun({ running, used }: Member): boolean {
    if (running >= AT_ONCE || (running > 0 && this.running >= FOR_FURTHER)) return false
    return used < BUSY || this.running < FOR_BUSY_MEMBERS
  }

  private forget() {
    if (Date.now() - this.forgotAt < HALF_FORGOTTEN_AFTER) return
    this.forgotAt = Date.now()
    for (const [id, member] of this.members) {
      member.used /= 2
      if (member.used < 1 && member.running === 0 && !this.waiting.has(member)) this.members.delete(id)
    }
  }
}
