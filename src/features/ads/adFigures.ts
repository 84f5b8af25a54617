import { mediumDate } from '#/lib/dates'
import type { Advertisement } from '#/state/records'

type Figures = Pick<Advertisement, 'impressions' | 'clicks'>

/** "0.67%" */
export const clickRate = ({ impressions, clicks }: Figures) =>
  impressions > 0 ? `${((clicks / impressions) * 100).toFixed(2)}%` : '0%'

/** What is still to be paid for an ad that was paid up to a lower budget. */
export const difference = (totalBudget = 0, paidBudget = 0) =>
  paidBudget > 0 ? Math.max(0, totalBudget - paidBudget) : 0

export function suggestion({ impressions, clicks }: Figures) {
  if (impressions > 0 && clicks / impressions < 0.01) return 'Try stronger creative/CTA'
  return impressions < 20 ? 'Increase budget or broaden targeting' : 'Looking good'
}

/** "Dec 24, 2026 → Dec 31, 2026", with what is open left out. */
export const scheduleOf = ({ startDate, endDate }: Pick<Advertisement, 'startDate' | 'endDate'>) =>
  `${startDate ? mediumDate(startDate) : 'now'} → ${endDate ? mediumDate(endDate) : 'no end'}`
