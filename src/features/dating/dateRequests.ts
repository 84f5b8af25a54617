import { useQuery } from '@tanstack/react-query'
import { allPages } from '#/lib/allPages'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'

const person = 'id, full_name, profile_picture, id_verified, phone_verified, email_verified'
const requestRows = () =>
  supabase.from('dating_date_requests').select(
    `*, from_user:users!dating_date_requests_from_user_id_fkey(${person}),
       to_user:users!dating_date_requests_to_user_id_fkey(${person})`,
  )
export type DateRequest = NonNullable<Awaited<ReturnType<typeof requestRows>>['data']>[number]

/** Those that the member sent or received, the newest first. */
export const getDateRequests = () =>
  allPages<DateRequest>((from, to) =>
    requestRows().order('created_at', { ascending: false }).order('id').range(from, to),
  )

const KEY = ['date requests']

export function useDateRequests() {
  useReadOnReturn(KEY)
  return useQuery({ queryKey: KEY, queryFn: getDateRequests, staleTime: 0 })
}

/** Null where there is none, or none of the member's. */
export const useDateRequest = (id: string) =>
  useQuery({
    queryKey: [...KEY, id],
    queryFn: async () => (await requestRows().eq('id', id).maybeSingle().throwOnError()).data,
    enabled: isId(id),
    staleTime: 0,
    gcTime: 0,
  })

/* Changes. Each throws what the backend says against it. ------------------------------------------------------ */

/** What the sender says about a date. Null empties a field. */
export interface DateDetails {
  title: string
  description: string | null
  locationName: string
  moment: Date
  durationHours: number
  suggestedActivities: string[] | null
  dressCode: string | null
  budgetRange: string | null
  expenseHandling: string
  numberOfPeople: number
  genderPreference: string
  specialRequests: string | null
}

/** The place is looked up on the way. One that isn't found is sent as it is written. */
async function columnsOf(date: DateDetails) {
  const { pointOf } = await import('#/lib/places/address')
  const point = await pointOf(date.locationName)
  return {
    date_title: date.title,
    date_description: date.description,
    date_location: date.locationName,
    date_location_latitude: point?.latitude ?? null,
    date_location_longitude: point?.longitude ?? null,
    date_time: date.moment.toISOString(),
    date_duration_hours: date.durationHours,
    suggested_activities: date.suggestedActivities,
    dress_code: date.dressCode,
    budget_range: date.budgetRange,
    expense_handling: date.expenseHandling,
    number_of_people: date.numberOfPeople,
    gender_preference: date.genderPreference,
    special_requests: date.specialRequests,
  }
}

export const readDateRequestsAnew = () => queryClient.invalidateQueries({ queryKey: KEY })

/** `id` is made on the device: sent again after its answer got lost, it is still one request. */
export async function createDateRequest(id: string, recipient: string, date: DateDetails) {
  const details = await columnsOf(date)
  await supabase.rpc('create_date_request', { new_id: id, recipient, details }).throwOnError()
  void readDateRequestsAnew()
}

export async function updateDateRequest(request: string, date: DateDetails) {
  const details = await columnsOf(date)
  await supabase.rpc('update_date_request', { request, details }).throwOnError()
  void readDateRequestsAnew()
}

/** Refused where the sender has changed the request since it was read. */
export async function respondToDateRequest(
  { id, updated_at }: Pick<DateRequest, 'id' | 'updated_at'>,
  answer: 'accepted' | 'declined',
) {
  await supabase.rpc('respond_to_date_request', { request: id, answer, seen: updated_at }).throwOnError()
}

export async function cancelDateRequest(request: string) {
  await supabase.rpc('cancel_date_request', { request }).throwOnError()
}
