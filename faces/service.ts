import { type ChildProcess, fork } from 'node:child_process'
import { createHash, timingSafeEqual } from 'node:crypto'
import path from 'node:path'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { Answer } from './answer'

/** Room for a photo, or for the faces of 100,000 people. */
const LARGEST_BODY = 32 * 1024 * 1024

/**
 * Finds and compares faces for whoever knows the key:
 *
 *     { action: 'detect', image: <base64> }              → { faceId }
 *     { action: 'compare', faceId1, faceId2 }            → { similarity }
 *     { action: 'compare', faceId1, faceIds: [ … ] }     → { similarities: [ … ] }
 *
 * It keeps nothing. A picture without one clear face is answered with 422 and the reason.
 */
export function faceService(key: string) {
  const worker = new Worker()
  const app = new Hono()
  app.post(
    '/',
    async (c, next) => {
      if (!isSame(c.req.header('authorization') ?? '', `Bearer ${key}`)) {
        return c.json({ error: 'The key is wrong.' }, 401)
      }
      await next()
    },
    bodyLimit({ maxSize: LARGEST_BODY, onError: c => c.json({ error: 'The request is too large.' }, 413) }),
    async c => {
      const { status, json } = await worker.ask(new Uint8Array(await c.req.arrayBuffer()))
      return c.json(json, status)
    },
  )
  return { app, stop: () => worker.stop() }
}

/** A process of its own, started with the first question and again after a crash. */
class Worker {
  private process?: ChildProcess
  private waiting = new Map<number, (answer: Answer) => void>()
  private asked = 0

  ask(body: Uint8Array): Promise<Answer> {
    this.process ??= this.start()
    const id = ++this.asked
    return new Promise(resolve => {
      this.waiting.set(id, resolve)
      // With a callback, a process that just ended is heard of by its end only.
      this.process?.send({ id, body }, () => {})
    })
  }

  stop() {
    this.process?.kill()
  }

  private start() {
    const child = fork(path.join(__dirname, 'worker.ts'), {
      cwd: path.resolve(__dirname, '..'),
      execArgv: ['--import', 'tsx'],
      serialization: 'advanced',
    })
    child.on('message', ({ id, reply }: { id: number; reply: Answer }) => {
      this.waiting.get(id)?.(reply)
      this.waiting.delete(id)
    })
    const ended = () => {
      this.process = undefined
      for (const resolve of this.waiting.values()) {
        resolve({ status: 500, json: { error: 'Face matching has stopped.' } })
      }
      this.waiting.clear()
    }
    child.on('exit', ended)
    child.on('error', ended)
    return child
  }
}

const isSame = (given: string, expected: string) => timingSafeEqual(digest(given), digest(expected))
const digest = (text: string) => createHash('sha256').update(text).digest()
