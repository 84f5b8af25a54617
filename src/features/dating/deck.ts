import { create } from 'zustand'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { whenMemberLeaves } from '#/state/session/account'
import type { DatingProfile } from './datingProfiles'
import { getDatingDiscovery, passUser } from './discovery'
import { likeUser } from './likes'

export type Decision = 'pass' | 'like' | 'super'

export interface Deck {
  /** In their order: those decided upon, then the one on top and all behind it. */
  cards: DatingProfile[]
  /** Which of them is on top. */
  top: number
  decisions: Record<string, Decision>
  /** Whom the member went back to. The backend offers them no more, but the member has them to decide anew. */
  recalled: string[]
  hasMore: boolean
  state: 'new' | 'loading' | 'ready' | 'failed'
}

const empty: Deck = { cards: [], top: 0, decisions: {}, recalled: [], hasMore: false, state: 'new' }

/** Kept outside its screen, so that the same card is on top when the member comes back. */
export const useDeck = create<Deck>(() => empty)

const { getState: get, setState: set } = useDeck

/** Read on while there are still so many. */
const ENOUGH = 6

const idsOf = (cards: DatingProfile[]) => cards.map(({ user_id }) => user_id)

/** Where nobody new is left, those who were passed over come back. */
async function discover(held: string[]) {
  const found = await getDatingDiscovery({ held })
  return found.profiles.length > 0 ? found : getDatingDiscovery({ held, includePassed: true })
}

// Only the answer to the latest question counts.
let asked = 0

async function read(question: () => Promise<Partial<Deck>>, otherwise: Partial<Deck> = {}) {
  asked += 1
  const mine = asked
  try {
    const answer = await question()
    if (mine === asked) set({ ...answer, state: 'ready' })
  } catch (error) {
    console.warn('Discovery failed:', (error as Error).message)
    if (mine === asked)
      set(({ cards, top }) => ({ ...otherwise, state: top < cards.length ? 'ready' : 'failed' }))
  }
}

export function clearDeck() {
  asked += 1
  set(empty)
}

/** Begins anew. */
export async function dealCards() {
  if (get().state === 'new') whenMemberLeaves(clearDeck)
  set({ ...empty, state: 'loading' })
  await read(async () => {
    const { profiles, hasMore } = await discover([])
    return { cards: profiles, hasMore }
  })
}

/** Takes out who is no longer offered and brings who is, while the member goes on looking at the same card. */
export async function renewCards() {
  const { state, cards, top } = get()
  if (state === 'new' || state === 'failed') return dealCards()
  if (state === 'loading') return
  const decided = idsOf(cards.slice(0, top))
  await read(async () => {
    const { profiles, hasMore } = await discover(decided)
    const now = get()
    const past = now.cards.slice(0, now.top)
    const offered = new Set(idsOf(profiles))
    const [seen, ...behind] = now.cards.slice(now.top)
    const kept = behind.filter(({ user_id }) => now.recalled.includes(user_id))
    if (seen && (offered.has(seen.user_id) || now.recalled.includes(seen.user_id))) kept.unshift(seen)
    const known = new Set(idsOf([...past, ...kept]))
    const others = profiles.filter(({ user_id }) => !known.has(user_id))
    return { cards: [...past, ...kept, ...others], hasMore }
  })
}

async function readOn() {
  const { cards, top, hasMore, state } = get()
  if (!hasMore || state !== 'ready' || cards.length - top >= ENOUGH) return
  set({ state: top < cards.length ? 'ready' : 'loading', hasMore: false })
  await read(
    async () => {
      const found = await discover(idsOf(cards))
      const known = new Set(idsOf(get().cards))
      const further = found.profiles.filter(({ user_id }) => !known.has(user_id))
      return { cards: [...get().cards, ...further], hasMore: found.hasMore }
    },
    { hasMore },
  )
}

const failures = { pass: 'Failed to pass user', like: 'Failed to like user', super: 'Failed to like user' }

/** Moves on at once. A decision that could not be stored brings its card back. */
export async function decide(member: string, decision: Decision) {
  const { cards, top, decisions, recalled } = get()
  if (cards[top]?.user_id !== member) return
  set({
    top: top + 1,
    decisions: { ...decisions, [member]: decision },
    recalled: recalled.filter(id => id !== member),
  })
  void readOn()
  try {
    await (decision === 'pass' ? passUser(member) : likeUser(member, decision === 'super'))
  } catch (error) {
    bringBack(member)
    alert('Error', reasonOf(error, failures[decision]))
    // They may have left, and would come back for ever.
    await renewCards()
  }
}

function bringBack(member: string) {
  set(({ cards, top, decisions }) => {
    const place = cards.findIndex(({ user_id }) => user_id === member)
    const card = cards[place]
    if (!card || place >= top) return {}
    const others = cards.filter(one => one !== card)
    const { [member]: _, ...left } = decisions
    return {
      cards: [...others.slice(0, top - 1), card, ...others.slice(top - 1)],
      top: top - 1,
      decisions: left,
    }
  })
}

/** One card back. What was stored for it stays until the member decides anew. */
export function stepBack() {
  const { cards, top } = get()
  const last = cards[top - 1]
  if (!last) return
  bringBack(last.user_id)
  set(({ recalled }) => ({ recalled: [...recalled, last.user_id] }))
}

/** Puts a card on top that the member asked for, whether or not discovery would offer it now. */
export async function showCard(profile: DatingProfile) {
  if (get().state !== 'ready') await dealCards()
  const member = profile.user_id
  set(({ cards, top, decisions, recalled }) => {
    const isPast = cards.slice(0, top).some(({ user_id }) => user_id === member)
    const place = isPast ? top - 1 : top
    const others = cards.filter(({ user_id }) => user_id !== member)
    const { [member]: _, ...left } = decisions
    return {
      cards: [...others.slice(0, place), profile, ...others.slice(place)],
      top: place,
      decisions: left,
      recalled: [...recalled.filter(id => id !== member), member],
      state: 'ready',
    }
  })
}

/** They need no decision any more: liked on their own page, or matched. */
export const removeFromDeck = (member: string) =>
  set(({ cards, top }) => ({
    cards: cards.filter(({ user_id }, place) => place < top || user_id !== member),
  }))
