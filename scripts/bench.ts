import { measureAds } from './bench/ads'
import { measureChat } from './bench/chat'
import { measureDating } from './bench/dating'
import { measureFirstPage } from './bench/firstPage'
import { measureHome } from './bench/home'
import { measureRealtime } from './bench/realtime'
import { measureRest } from './bench/rest'
import { measureSearch } from './bench/search'
import { measureStaff } from './bench/staff'
import { measureStartUp } from './bench/startup'

const measures = {
  page: measureFirstPage,
  home: measureHome,
  chat: measureChat,
  rest: measureRest,
  realtime: measureRealtime,
  search: measureSearch,
  dating: measureDating,
  ads: measureAds,
  staff: measureStaff,
  startup: measureStartUp,
}

async function run(chosen: string[]) {
  for (const [name, measure] of Object.entries(measures)) {
    if (chosen.length === 0 || chosen.includes(name)) await measure()
  }
  process.exit(0)
}

void run(process.argv.slice(2))
