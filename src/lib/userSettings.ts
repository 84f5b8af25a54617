import type { Database } from './database.types'
import { oneAtATime } from './oneAtATime'
import { supabase } from './supabase'

/** A member's stored choices: theme, language, notification switches, privacy. */
export type UserSettings = Omit<Database['public']['Tables']['user_settings']['Row'], 'user_id' | 'time_zone'>

type Switches = Record<string, unknown>

/** What to change. Of the two groups of switches, those not named stay as stored. */
export type SettingsChanges = Partial<
  Omit<UserSettings, 'notification_settings' | 'privacy_settings'> & {
    notification_settings: Switches
    privacy_settings: Switches
  }
>

async function read(userId: string): Promise<UserSettings | null> {
  const { data, error } = await supabase
    .from('user_settings')
    .select('theme_preference, visual_theme, language, notification_settings, privacy_settings')
    .eq('user_id', userId)
    .maybeSingle()
  if (error) throw error
  return data
}

async function write(userId: string, changes: SettingsChanges) {
  const { notification_settings, privacy_settings, ...columns } = changes
  const row: Database['public']['Tables']['user_settings']['Insert'] = { ...columns, user_id: userId }

  if (notification_settings || privacy_settings) {
    // Switches are merged into what is stored now. If that can't be read, nothing is written.
    const stored = await read(userId)
    const merged = (name: 'notification_settings' | 'privacy_settings', switches: Switches) =>
      ({ ...(stored?.[name] as Switches | null), ...switches }) as UserSettings[typeof name]
    if (notification_settings)
      row.notification_settings = merged('notification_settings', notification_settings)
    if (privacy_settings) row.privacy_settings = merged('privacy_settings', privacy_settings)
  }

  const { error } = await supabase.from('user_settings').upsert(row, { onConflict: 'user_id' })
  if (error) throw error
}

// One at a time, in the order in which the member made the choices.
const QUEUE = 'user settings'

let reading: { userId: string; answer: Promise<UserSettings | null> } | undefined

/**
 * What is stored once every earlier change has been written; null when nothing is. Throws when it can't be read.
 * Whoever asks while a read is on its way, with nothing written since, gets its answer.
 */
export function readUserSettings(userId: string) {
  if (reading?.userId === userId) return reading.answer
  const answer = oneAtATime(QUEUE, () => read(userId))
  const thisReading = { userId, answer }
  reading = thisReading
  const forget = () => {
    if (reading === thisReading) reading = undefined
  }
  answer.then(forget, forget)
  return answer
}

/** Writes only what is given. Throws when it wasn't stored. */
export function saveUserSettings(userId: string, changes: SettingsChanges) {
  reading = undefined
  return oneAtATime(QUEUE, () => write(userId, changes))
}
