/*
 * Tests the deck against a mocked discovery that deals from a list of ids and leaves out those the
 * deck says it holds. The tests deal cards, decide on some and compare the ids from the top card
 * on. The deck is state of its module, so it is cleared before each test.
 */
import { alert } from '#/lib/dialogs'
import { pause } from '#/lib/timing'
import type { DatingProfile } from './datingProfiles'
import { clearDeck, dealCards, decide, renewCards, showCard, stepBack, useDeck } from './deck'
import { getDatingDiscovery, passUser } from './discovery'

// Jest lifts these calls above the imports, so the deck already loads with the mocks.
jest.mock('#/lib/dialogs', () => ({ alert: jest.fn() }))
jest.mock('#/state/session/account', () => ({ whenMemberLeaves: () => {} }))
jest.mock('./discovery', () => ({ getDatingDiscovery: jest.fn(), passUser: jest.fn() }))
jest.mock('./likes', () => ({ likeUser: jest.fn() }))

const pass = jest.mocked(passUser)

/** Whom the backend would offer, but for those whom the device has already. */
let offered: string[] = []
/**
 * Fewer than the six on offer, so the first deal leaves two behind and `hasMore` is true.
 */
const PAGE = 4
beforeEach(() => {
  clearDeck()
  offered = ['ana', 'ben', 'cleo', 'dan', 'eva', 'finn']
  pass.mockReset().mockResolvedValue(undefined)
  jest.mocked(getDatingDiscovery).mockImplementation(async ({ held = [] } = {}) => {
    const left = offered.filter(id => !held.includes(id))
    const profiles = left.slice(0, PAGE).map(user_id => ({ user_id }))
    return { profiles, hasMore: left.length > PAGE } as Awaited<ReturnType<typeof getDatingDiscovery>>
  })
})

const waiting = () => {
  const { cards, top } = useDeck.getState()
  return cards.slice(top).map(({ user_id }) => user_id)
}

test('reads on before the cards run out', async () => {
  await dealCards()
  await decide('ana', 'pass')
  // By itself, behind the member's back.
  await pause(0)
  expect(waiting()).toEqual(['ben', 'cleo', 'dan', 'eva', 'finn'])
})

test('a decision that was not stored brings its card back, also from behind a later one', async () => {
  await dealCards()
  let fail = (_: Error) => {}
  pass.mockReturnValueOnce(
    new Promise((_, reject) => {
      fail = reject
    }),
  )
  // Not awaited: the pass of ana is still pending when ben is decided, so its failure finds her
  // behind a later card.
  const first = decide('ana', 'pass')
  await decide('ben', 'pass')
  fail(new Error('Not today'))
  await first
  expect(alert).toHaveBeenCalledWith('Error', 'Not today')
  expect(waiting().slice(0, 2)).toEqual(['ana', 'cleo'])

  await decide('ana', 'pass')
  stepBack()
  expect(waiting()[0]).toBe('ana')
})

test('the same card stays on top when the offer changes, and goes when it is no longer offered', async () => {
  await dealCards()
  await decide('ana', 'pass')
  offered = ['zoe', 'ana', 'ben', 'dan']
  await renewCards()
  // Ben keeps the top although zoe is offered first, ana is decided already, and cleo is gone.
  expect(waiting()).toEqual(['ben', 'zoe', 'dan'])
  offered = ['zoe', 'dan']
  await renewCards()
  expect(waiting()).toEqual(['zoe', 'dan'])

  // Nobody offers again whom the member has passed over, but they asked for this one.
  stepBack()
  await renewCards()
  expect(waiting()).toEqual(['ana', 'zoe', 'dan'])
})

test('somebody who was asked for is on top, wherever they were before, and stays there', async () => {
  const ask = (user_id: string) => showCard({ user_id } as DatingProfile)
  await ask('dan')
  expect(waiting()).toEqual(['dan', 'ana', 'ben', 'cleo'])
  await decide('dan', 'pass')
  await decide('ana', 'pass')
  offered = offered.filter(id => id !== 'dan')
  // Dan lies among the decided cards here, so the top moves from 2 to 1 and ana stays decided.
  // Being asked for is what keeps him through the renewal.
  await ask('dan')
  await renewCards()
  expect(waiting().slice(0, 2)).toEqual(['dan', 'ben'])
})
