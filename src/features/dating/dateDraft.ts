import type { DateDetails, DateRequest } from './dateRequests'

/** What the form holds besides the moment. Numbers are held as typed. */
export interface DateDraft {
  title: string
  description: string
  location: string
  duration: string
  activities: string[]
  /** Typed, and not yet among the others. */
  activity: string
  dressCode: string | null
  budgetRange: string | null
  expenseHandling: string
  people: string
  genderPreference: string
  specialRequests: string
}

export const MOST_ACTIVITIES = 5
export const MOST_PEOPLE = 20

/** Of a stored request, or of a new one. */
export const draftOf = (request?: DateRequest): DateDraft => ({
  title: request?.date_title ?? '',
  description: request?.date_description ?? '',
  location: request?.date_location ?? '',
  duration: String(request?.date_duration_hours ?? 2),
  activities: request?.suggested_activities ?? [],
  activity: '',
  dressCode: request?.dress_code ?? null,
  budgetRange: request?.budget_range ?? null,
  expenseHandling: request?.expense_handling ?? 'split',
  people: String(request?.number_of_people ?? 2),
  genderPreference: request?.gender_preference ?? 'everyone',
  specialRequests: request?.special_requests ?? '',
})

/** With the one that is being typed: whoever sends the request means it too. */
export const activitiesOf = ({ activities, activity }: Pick<DateDraft, 'activities' | 'activity'>) =>
  activity.trim() ? [...activities, activity.trim()] : activities

/** When a new date is proposed until its sender chooses a moment. */
export function tomorrowEvening() {
  const moment = new Date()
  moment.setDate(moment.getDate() + 1)
  moment.setHours(19, 0, 0, 0)
  return moment
}

/** The whole number that a text begins with; 2 where there is none, or none above zero. */
export const hoursIn = (text: string) => Math.max(0, Number.parseInt(text, 10) || 0) || 2

export const peopleIn = (text: string) => Math.min(Math.max(Number.parseInt(text, 10) || 2, 2), MOST_PEOPLE)

/** What is stored of a draft: what was cleared is cleared there too. */
export const detailsOf = (draft: DateDraft, moment: Date): DateDetails => ({
  title: draft.title.trim(),
  description: draft.description.trim() || null,
  locationName: draft.location.trim(),
  moment,
  durationHours: hoursIn(draft.duration),
  suggestedActivities: activitiesOf(draft).length ? activitiesOf(draft) : null,
  dressCode: draft.dressCode,
  budgetRange: draft.budgetRange,
  expenseHandling: draft.expenseHandling,
  numberOfPeople: peopleIn(draft.people),
  genderPreference: draft.genderPreference,
  specialRequests: draft.specialRequests.trim() || null,
})
