/*
 * Real timers stand in for database work here, and a newcomer's work lasts 1 ms, so what the clock
 * shows is nearly all waiting.
 */
import type { Caller } from './platform'
import { Turns } from './turns'

const member = (sub: string): Caller => ({ role: 'authenticated', claims: { sub } })
const sleep = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

test('members who keep the database busy leave connections free for everybody else', async () => {
  const turns = new Turns()
  const busy = Array.from({ length: 20 }, (_, n) => member(`busy ${n}`))
  const askAll = (ms: number) => busy.flatMap(one => [1, 2, 3, 4].map(() => turns.take(one, () => sleep(ms))))
  // Four requests of 500 ms leave each member at about 2000 ms used, above the 1500 of `BUSY`, so
  // the next round holds only 6 of the 16 connections.
  await Promise.all(askAll(500))

  const slow = askAll(400)
  const began = Date.now()
  await Promise.all(Array.from({ length: 8 }, (_, n) => turns.take(member(`other ${n}`), () => sleep(1))))
  expect(Date.now() - began).toBeLessThan(200)
  await Promise.all(slow)
}, 20_000)

test('a few members who begin to ask for much make nobody else wait', async () => {
  const turns = new Turns()
  // These hold 4, 4, 2, 1 and 1 connections: second ones stop at 10 in all, so 4 stay free.
  const slow = [1, 2, 3, 4, 5].flatMap(n =>
    [1, 2, 3, 4].map(() => turns.take(member(`new ${n}`), () => sleep(400))),
  )
  const began = Date.now()
  await turns.take(member('other'), () => sleep(1))
  expect(Date.now() - began).toBeLessThan(200)
  await Promise.all(slow)
})
