/*
 * Loads a professional's availability settings into one flat form and sends the edited form back.
 * useAvailability gives a form with the raw status row, the word waiting, or null, so callers must
 * tell these apart before they touch the form. The rate stays typed text inside the form; readRate
 * turns it into a number when saveAvailability builds the call. What a preference amounts to is
 * asked of the database separately by useEffectiveStatus, under its own query key.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import {
  type ProfessionalProfile,
  readOwnProfile,
  readPendingApplication,
} from '#/state/professionals/ownProfile'
import { useApp } from '#/state/store'
import type { ToneName } from '#/ui/theme'

export const statuses = [
  { value: 'online', title: 'Online', hint: 'Automatic', tone: 'success' },
  { value: 'busy', title: 'Busy', hint: 'Override', tone: 'warning' },
  { value: 'away', title: 'Away', hint: 'Auto (default away)', tone: 'primary' },
  { value: 'offline', title: 'Offline', hint: 'Override', tone: 'neutral' },
] as const satisfies { value: string; title: string; hint: string; tone: ToneName }[]
export type Status = (typeof statuses)[number]['value']

export const statusTitle = (status: string) =>
  statuses.find(({ value }) => value === status)?.title ?? 'Offline'

export const units = [
  { value: 'session', title: 'Session' },
  { value: 'hour', title: 'Hour' },
  { value: 'minute', title: 'Minute' },
] as const
type Unit = (typeof units)[number]['value']

export interface Availability {
  status: Status
  maxSessions: number
  isOnline: boolean
  isInPerson: boolean
  hasQuietHours: boolean
  quietStart: string
  quietEnd: string
  timezone: string
  hasPricing: boolean
  currency: string
  rate: string
  unit: Unit
}

/**
 * Where || supplies the default, a stored 0 or empty text is replaced too, so 0 sessions becomes
 * 3. The rate goes through ?? instead and keeps 0 as "0".
 */
function formOf(profile: ProfessionalProfile, status: string | undefined): Availability {
  const pricing = profile.pricing_info as { currency?: string; rate?: number | null; unit?: Unit } | null
  return {
    status: (status ?? 'offline') as Status,
    maxSessions: profile.max_concurrent_sessions || 3,
    isOnline: profile.online_availability,
    isInPerson: profile.in_person_availability,
    hasQuietHours: Boolean(profile.quiet_hours_start),
    quietStart: profile.quiet_hours_start || '22:00',
    quietEnd: profile.quiet_hours_end || '08:00',
    timezone: profile.quiet_hours_timezone || 'UTC',
    hasPricing: pricing !== null,
    currency: pricing?.currency || 'USD',
    rate: pricing?.rate?.toString() ?? '',
    unit: pricing?.unit ?? 'session',
  }
}

async function readAvailability(userId: string) {
  const profile = await readOwnProfile(userId)
  // Applications are looked up just for members without a profile, so a profile wins over a
  // pending application.
  if (!profile) return (await readPendingApplication(userId)) ? 'waiting' : null
  // There is none before the first save.
  const { data: status } = await supabase
    .from('professional_status')
    .select('status, current_session_count, status_override, status_override_until')
    .eq('professional_id', profile.id)
    .maybeSingle()
    .throwOnError()
  // Without a row status is null, and the form starts as offline.
  return { form: formOf(profile, status?.status), status }
}

/** Null for a member without a professional profile, "waiting" while they have applied for one. Read for every visit. */
export function useAvailability() {
  const userId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: ['professional availability', userId],
    queryFn: () => readAvailability(userId ?? ''),
    enabled: userId !== undefined,
    staleTime: 0,
    gcTime: 0,
  })
}

/** What a preference comes to at this moment. */
export const useEffectiveStatus = (preference: Status) =>
  useQuery({
    queryKey: ['effective professional status', preference],
    queryFn: async () => {
      const { data } = await supabase
        .rpc('effective_professional_status', { p_preference: preference })
        .single()
        .throwOnError()
      return data
    },
    // Each preference has its own key, so the last answer stays in view until the new one arrives.
    placeholderData: before => before,
    staleTime: 0,
  })

/** "12.5" and "12,50" are amounts, "1,250" could be two: null for what isn't plain. */
export function readRate(typed: string): number | null {
  // The pattern takes ".5" but neither "12." nor a sign, so a result is never negative. Two digits
  // after the comma turn "12,50" into 12.5; three are refused.
  const text = typed.trim()
  return /^(\d+|\d*\.\d+|\d+,\d\d?)$/.test(text) ? Number(text.replace(',', '.')) : null
}

export function saveAvailability(form: Availability) {
  // Null both when pricing is off and when readRate refuses the text; the three price fields are
  // then left out. A rate of 0 is still sent.
  const rate = form.hasPricing ? readRate(form.rate) : null
  // A supabase builder is lazy: the request goes out once the caller awaits the result.
  return supabase
    .rpc('save_professional_availability', {
      p_status: form.status,
      p_online: form.isOnline,
      p_in_person: form.isInPerson,
      p_max_sessions: form.maxSessions,
      ...(form.hasQuietHours && {
        p_quiet_start: form.quietStart,
        p_quiet_end: form.quietEnd,
        p_timezone: form.timezone,
      }),
      ...(rate !== null && { p_rate: rate, p_currency: form.currency, p_unit: form.unit }),
    })
    .throwOnError()
}
