/*
 * Runs the benchmarks named on the command line, one after another, and turns their figures into a
 * report and an exit code. Each measure resolves to a list of figures, which are printed as soon
 * as they are there, while those over their limit are gathered for the summary. A failing measure
 * doesn't stop those after it.
 */
import { measureAds } from './bench/ads'
import { measureChat } from './bench/chat'
import { measureDating } from './bench/dating'
import { type Figure, isMissed, print } from './bench/figures'
import { measureFirstPage } from './bench/firstPage'
import { measureHome } from './bench/home'
import { measureRealtime } from './bench/realtime'
import { measureRest } from './bench/rest'
import { measureSearch } from './bench/search'
import { measureStaff } from './bench/staff'
import { measureStartUp } from './bench/startup'

/**
 * The keys are the names to give on the command line, and their order is that of a full run.
 */
const measures: Record<string, [title: string, measure: () => Promise<Figure[]>]> = {
  page: ['First page on a slow phone', measureFirstPage],
  home: ["Opening home on a phone's connection, with chats and stories", measureHome],
  chat: ['Chat of 1,000 messages on a slow phone', measureChat],
  rest: ['Table requests, 20 rows with their author', measureRest],
  realtime: ['A change told to 200 members who may read it', measureRealtime],
  search: ['Search among 100,000 members', measureSearch],
  dating: ['Dating discovery among 100,000 profiles', measureDating],
  ads: ['Figures of an ad with 1,000,000 events', measureAds],
  staff: ['What staff open, among 100,000 members', measureStaff],
  startup: ['Loads at the start of the app, among 100,000 posts', measureStartUp],
}

/** Measures what was named, or everything. Fails when a limit is missed or something couldn't be measured. */
async function run(chosen: string[]) {
  const failed: string[] = []
  // Awaited in turn, because measures that ran side by side would slow each other and spoil the
  // figures.
  for (const name of chosen.length ? chosen : Object.keys(measures)) {
    const [title, measure] = measures[name] ?? []
    if (!title || !measure) {
      failed.push(`There is no measure "${name}", only ${Object.keys(measures).join(', ')}.`)
      continue
    }
    console.log(title)
    try {
      const figures = await measure()
      figures.forEach(print)
      failed.push(...figures.filter(isMissed).map(({ what }) => `${name}: ${what}`))
    } catch (error) {
      console.error(error)
      failed.push(`${name}: could not be measured`)
    }
  }
  console.log(failed.length ? `\nFAILED\n  ${failed.join('\n  ')}` : '\nAll limits are kept.')
  // Exits outright, so a connection or timer that a measure left open can't keep the process
  // alive.
  process.exit(failed.length ? 1 : 0)
}

void run(process.argv.slice(2))
