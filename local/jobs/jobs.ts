/*
 * A timer drives the whole: each tick makes sure that a listening connection exists or is being
 * made, and starts what fell due since the last tick. Notifications on that connection reload the
 * plan or wake the sender of requests. Each run of a job has a connection of its own, so a slow or
 * failing command holds up no other job.
 */
import pg from 'pg'
import type { Platform } from '../platform'
import { requestSender } from './requests'
import { readSchedule, type Schedule } from './schedule'

interface Job {
  name: string
  command: string
  isDue: Schedule
  /** The connection it runs on now. */
  running?: pg.Client
  /** It fell due while it ran, and follows at once. */
  again: boolean
}

const TICK_MS = 250
/** What fell due longer ago, while the machine slept, is left out. */
const LATEST_SECONDS = 60

/** Runs what `cron.schedule` planned, and sends the requests of `net.http_post` once they are committed. */
export async function startJobs({ pool, connection }: Pick<Platform, 'pool' | 'connection'>) {
  const jobs = new Map<string, Job>()
  const runs = new Set<Promise<void>>()
  const requests = requestSender(pool)
  let listener: pg.Client | undefined
  let connecting: Promise<void> | undefined
  let stopped = false
  let lastSecond = Math.floor(Date.now() / 1000)

  // The first connection is made here as well: by then the server functions can be reached.
  const clock = setInterval(() => {
    if (!listener) {
      // One attempt at a time: later ticks find `connecting` set and leave it alone. A failed
      // attempt is logged and cleared, so a later tick tries again.
      connecting ??= listen()
        .catch(logAs('Scheduled jobs'))
        .finally(() => {
          connecting = undefined
        })
    }
    const second = Math.floor(Date.now() / 1000)
    // Ticks can come late, so each second since the last one is looked at. With 100 done and 103
    // now, these are 101, 102 and 103.
    for (let s = Math.max(lastSecond + 1, second - LATEST_SECONDS); s <= second; s++)
      startDue(new Date(s * 1000))
    lastSecond = second
  }, TICK_MS)

  async function listen() {
    const client = new pg.Client(connection)
    const lose = () => {
      // A late event of an earlier connection must not discard the one that replaced it.
      if (listener === client) listener = undefined
    }
    client.on('error', lose)
    client.on('end', lose)
    client.on('notification', ({ channel }) => {
      if (channel === 'http_request') requests.sendWaiting()
      else readJobs().catch(logAs('Scheduled jobs'))
    })
    await client.connect()
    listener = client
    // Listening comes before reading: a change made in between is then announced, not missed. The
    // same goes for requests that were queued while nobody listened.
    await client.query('listen http_request; listen cron_job')
    await readJobs()
    requests.sendWaiting()
  }

  async function readJobs() {
    const { rows } = await pool.query('select jobid, jobname, schedule, command from cron.job where active')
    // A job taken out of the plan while it runs still finishes, as `run` holds the object itself.
    for (const id of jobs.keys()) {
      if (!rows.some(row => row.jobid === id)) jobs.delete(id)
    }
    for (const { jobid, jobname, schedule, command } of rows) {
      const name = `Job ${jobname ?? jobid}`
      try {
        const plan = { name, command, isDue: readSchedule(schedule) }
        // The existing object is updated, not replaced: it keeps `running`, so a job that is
        // planned anew during a run isn't started beside itself.
        jobs.set(jobid, Object.assign(jobs.get(jobid) ?? { again: false }, plan))
      } catch (error) {
        jobs.delete(jobid)
        logAs(name)(error as Error)
      }
    }
  }

  function startDue(time: Date) {
    for (const job of jobs.values()) {
      if (!job.isDue(time)) continue
      if (job.running) {
        job.again = true
        continue
      }
      // `run` sets `running` before its first await, so the next second of the same tick already
      // sees the job as busy.
      const started = run(job).finally(() => runs.delete(started))
      runs.add(started)
    }
  }

  async function run(job: Job) {
    do {
      // A flag, not a count: however often the job falls due during a run, one run follows.
      job.again = false
      const client = new pg.Client(connection)
      // An 'error' event without a listener would end the process.
      client.on('error', () => {})
      job.running = client
      try {
        await client.connect()
        await client.query(job.command)
      } catch (error) {
        if (!stopped) logAs(job.name)(error as Error)
      }
      await client.end().catch(() => {})
    } while (job.again && !stopped)
    job.running = undefined
  }

  return {
    stop: async () => {
      // Set first, so that no job repeats and the errors of connections closed below aren't
      // logged. An attempt to connect is awaited before `listener` is read, or its connection
      // would stay open.
      stopped = true
      clearInterval(clock)
      await connecting
      await listener?.end()
      await Promise.all([...jobs.values()].map(job => job.running?.end()))
      await Promise.all([...runs, requests.stop()])
    },
  }
}

const logAs = (name: string) => (error: Error) => console.error(`${name}: ${error.message}`)
