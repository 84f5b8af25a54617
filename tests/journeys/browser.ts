import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import WebSocket from 'ws'
import { addPerson } from '../../scripts/people'
import { startProduct } from '../../scripts/product'
import type { Database } from '../../src/lib/database.types'
import { readSettings } from '../../web/settings'

/**
 * The whole product in a real browser. A file of journeys opens it once:
 *
 *   let product: Journeys
 *   beforeAll(async () => { product = await openProduct() })
 *   afterAll(() => product.close())
 *
 * and each test opens windows of its own. They close with the test, which fails if any of them logged an error.
 */

globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
jest.setTimeout(180_000)

export const PASSWORD = 'two rings, one promise'

const sizes = {
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
  desktop: { viewport: { width: 1280, height: 900 } },
}

export interface Person {
  id: string
  fullName: string
  email: string
}

type UserRow = Database['public']['Tables']['users']['Update']
type SettingsRow = Database['public']['Tables']['user_settings']['Update']

interface Details {
  /** Columns of the member's `users` row, such as `role`. */
  user?: UserRow
  /** Columns of `user_settings`, such as `theme_preference`. */
  settings?: SettingsRow
}

// Windows, and what went wrong in them

interface Window {
  context: BrowserContext
  errors: string[]
  forgiven: RegExp[]
}
const windows = new Map<Page, Window>()

afterEach(async () => {
  const open = [...windows.values()]
  windows.clear()
  await Promise.all(open.map(({ context }) => context.close()))
  const errors = open.flatMap(({ errors: all, forgiven }) =>
    all.filter(error => !forgiven.some(pattern => pattern.test(error))),
  )
  if (errors.length) throw new Error(`The browser reported:\n${errors.join('\n')}`)
})

/** For a test that provokes a failure: what the browser then logs is no surprise. */
export const forgive = (page: Page, ...patterns: RegExp[]) => windows.get(page)?.forgiven.push(...patterns)

// The product

/** `extraSettings` are environment variables beside the usual ones. */
export async function openProduct(extraSettings: Record<string, string> = {}) {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'tethervow-journey-'))
  const port = await freePort()
  const { DIST_DIR } = process.env
  const product = await startProduct(
    readSettings({ PORT: String(port), DATA_DIR: dataDir, DIST_DIR, ...extraSettings }),
    {
      durable: false,
      mailsPerHour: { address: 1000, origin: 1000 },
    },
  )
  if (!product.local) throw new Error('Journeys need a backend of their own.')
  const { mailbox, backend } = product.local
  const { keys } = backend.platform
  const url = `http://localhost:${port}`
  const browser = await launch()

  /** Passes row-level security. */
  const service = createClient<Database>(url, keys.service, { auth: { persistSession: false } })
  let count = 0

  /** A confirmed and welcomed member who has accepted every required document. */
  const addMember = async (fullName: string, { user, settings }: Details = {}): Promise<Person> => {
    count += 1
    const email = `${fullName.toLowerCase().replace(/\W+/g, '.')}.${count}@example.com`
    const phone = `+1555010${String(1000 + count)}`
    const id = await addPerson(service, { email, password: PASSWORD, fullName, phone })
    if (user) await service.from('users').update(user).eq('id', id).throwOnError()
    if (settings) {
      await service
        .from('user_settings')
        .upsert({ user_id: id, ...settings })
        .throwOnError()
    }
    return { id, fullName, email }
  }

  const enter = async ({ email }: Person) => {
    const client = createClient<Database>(url, keys.publishable, { auth: { persistSession: false } })
    const { data, error } = await client.auth.signInWithPassword({ email, password: PASSWORD })
    if (error) throw error
    return { client, data }
  }

  /** What a browser holds in which the member has signed in. */
  const signedIn = async (person: Person) => {
    const { data } = await enter(person)
    const localStorage = [{ name: 'sb-localhost-auth-token', value: JSON.stringify(data.session) }]
    return { cookies: [], origins: [{ origin: url, localStorage }] }
  }

  const open = async (size: keyof typeof sizes, person?: Person, address = person ? '/home' : '/') => {
    const context = await browser.newContext({
      ...sizes[size],
      baseURL: url,
      locale: 'en-US',
      reducedMotion: 'reduce',
      storageState: person && (await signedIn(person)),
    })
    context.setDefaultTimeout(30_000)
    const page = await context.newPage()
    const errors: string[] = []
    windows.set(page, { context, errors, forgiven: [] })
    page.on('pageerror', error => errors.push(error.stack || error.message || error.name))
    page.on('console', message => {
      if (message.type() === 'error') errors.push(`${message.text()} (${message.location().url})`)
    })
    await page.goto(address)
    return page
  }

  return {
    url,
    service,
    backend,
    pool: backend.platform.pool,
    mailbox,
    addMember,

    /** The backend as the member reaches it past the app. */
    clientOf: async (person: Person) => (await enter(person)).client,

    /** A window of a phone's size, signed in as somebody if given, at `address` or the home tab. */
    openPhone: (person?: Person, address?: string) => open('phone', person, address),
    openDesktop: (person?: Person, address?: string) => open('desktop', person, address),

    /** The newest mail to an address, as soon as there is one whose subject matches. */
    mailTo: async (email: string, subject: RegExp) => {
      const end = Date.now() + 30_000
      for (;;) {
        const mail = mailbox.messages.find(
          message => message.kind === 'mail' && message.to === email && subject.test(message.subject),
        )
        if (mail) return { text: mail.text, link: /https?:\S+/.exec(mail.text)?.[0] ?? '' }
        if (Date.now() > end) throw new Error(`No such mail came to ${email}.`)
        await new Promise(resolve => setTimeout(resolve, 50))
      }
    },

    /** The code in the newest text message to a number. */
    codeSentTo: (phone: string) => {
      const newest = mailbox.messages.find(({ kind, to }) => kind === 'sms' && to === phone)
      return /\d{6}/.exec(newest?.text ?? '')?.[0] ?? ''
    },

    close: async () => {
      await browser.close()
      await product.stop()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

export type Journeys = Awaited<ReturnType<typeof openProduct>>

// What people do

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click()

/** Presses a button of the dialog with this title, which says `text`, and sees it close. */
export async function answer(page: Page, title: string, button = 'OK', text: string | RegExp = '') {
  const dialog = page.getByRole('alertdialog', { name: title, exact: true })
  await dialog.getByText(text).first().waitFor()
  await dialog.getByRole('button', { name: button, exact: true }).click()
  await dialog.waitFor({ state: 'detached' })
}

/** Reads until the answer is the expected one: what a press sets off shows a moment later. */
export async function becomes<T>(read: () => Promise<T>, expected: T) {
  const end = Date.now() + 30_000
  let answer = await read()
  while (answer !== expected && Date.now() < end) {
    await new Promise(resolve => setTimeout(resolve, 50))
    answer = await read()
  }
  expect(answer).toBe(expected)
}

interface NewMember {
  fullName: string
  email: string
  phone: string
}

/** Fills in the sign-up form with every document accepted, and sends it. Ends where the address is to be confirmed. */
export async function signUp(page: Page, { fullName, email, phone }: NewMember) {
  await page.goto('/auth?mode=signup')
  await page.getByLabel('Full Name').fill(fullName)
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Phone Number').fill(phone)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByRole('checkbox').first().waitFor()
  for (const box of await page.getByRole('checkbox').all()) await box.click()
  await page.getByRole('button', { name: 'Create Account' }).click()
  await page.waitForURL('**/verify-email')
}

/** Types the e-mail address and the password, and presses Enter. */
export async function signIn(page: Page, email: string, password = PASSWORD) {
  await page.goto('/auth?mode=signin')
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.keyboard.press('Enter')
}

// Accessibility

const axe = readFileSync(require.resolve('axe-core/axe.min.js'), 'utf8')

/** What axe finds serious on the page as it is now, with the elements that it means. */
export async function seriousProblems(page: Page): Promise<string[]> {
  // What is still fading in can't be read yet; what never ends is no reason to wait.
  await page.evaluate(() =>
    Promise.allSettled(
      document
        .getAnimations()
        .filter(({ effect }) => Number.isFinite(effect?.getComputedTiming().endTime))
        .map(({ finished }) => finished),
    ),
  )
  await page.evaluate(axe)
  return page.evaluate(async () => {
    const { axe: checker } = globalThis as unknown as { axe: typeof import('axe-core') }
    const { violations } = await checker.run()
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(node => `${id}: ${node.html} ${node.failureSummary}`))
  })
}

// Machinery

function launch(): Promise<Browser> {
  const executablePath = process.env.CHROMIUM || onPath('chromium') || onPath('google-chrome')
  return chromium.launch({ executablePath: executablePath || undefined })
}

function onPath(name: string) {
  try {
    return execFileSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).trim()
  } catch {
    return ''
  }
}

/** Known before the product starts, since mailed links name it. */
const freePort = () =>
  new Promise<number>((resolve, reject) => {
    const probe = createServer()
    probe.on('error', reject)
    probe.listen(0, () => {
      const address = probe.address()
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0))
    })
  })
