import './app'
import type { CDPSession, Page } from 'playwright-core'
import type { Figure } from './figures'

export const LATENCY_MS = 150
/** A phone on a slow network: 1.6 megabits a second. */
const BYTES_A_SECOND = 200_000
const SLOWED = 4

/** The product in a browser, built as it is now or as `DIST_DIR` holds it. Loaded late, since it wants what `./app` brings. */
export async function withProduct(use: (product: Journeys) => Promise<Figure[]>) {
  const { buildApp } = (await import('../prepare.mjs')) as { buildApp: () => void }
  if (!process.env.DIST_DIR) buildApp()
  const product = await (await import('../../tests/journeys/browser')).openProduct()
  try {
    return await use(product)
  } finally {
    await product.close()
  }
}

export type Journeys = Awaited<ReturnType<typeof import('../../tests/journeys/browser').openProduct>>

/** A phone that shows nothing yet. */
export async function openBlank({ openPhone }: Journeys, person?: Person) {
  const page = await openPhone(person, 'about:blank')
  // What tsx compiles calls this, also in functions that run in the page.
  await page.addInitScript('globalThis.__name = it => it')
  return page
}

type Person = Awaited<ReturnType<Journeys['addMember']>>

interface Conditions {
  /** As slow as a modest phone's. */
  slowProcessor?: boolean
  slowNetwork?: boolean
  latency?: number
}

/** Makes a window as slow as somebody's phone. */
export async function slowDown(
  page: Page,
  { slowProcessor, slowNetwork, latency = 0 }: Conditions,
): Promise<CDPSession> {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Network.enable')
  if (slowProcessor) await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWED })
  const throughput = slowNetwork ? BYTES_A_SECOND : -1
  await browser.send('Network.emulateNetworkConditions', {
    offline: false,
    latency,
    downloadThroughput: throughput,
    uploadThroughput: throughput,
  })
  return browser
}
