/*
 * Loads, marks and deletes the signed-in member's cheating alerts. Each action asks the database
 * first and changes the held list only if no error came back, so a failed call leaves the list as
 * it was. The actions run inside `attempt`, which gets a label and a fallback value.
 */
import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'
import { CHEATING_ALERT_COLUMNS, type CheatingAlert, toCheatingAlert } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

/**
 * Older alerts beyond this number are not loaded.
 */
const HELD_ALERTS = 100

const held = {
  /** That a partner was registered with somebody else; newest first. */
  cheatingAlerts: [] as CheatingAlert[],
}

interface Actions {
  loadCheatingAlerts(): Promise<void>
  markCheatingAlertAsRead(alertId: string): Promise<void>
  deleteCheatingAlert(alertId: string): Promise<boolean>
}

export type CheatingAlertsSlice = typeof held & Actions

export const cheatingAlertsSlice: Slice<CheatingAlertsSlice> = (set, get) => ({
  ...held,

  loadCheatingAlerts: () =>
    attempt('Load cheating alerts error:', undefined, async () => {
      const me = get().currentUser
      if (!me) return
      const { data, error } = await supabase
        .from('cheating_alerts')
        .select(CHEATING_ALERT_COLUMNS)
        .eq('user_id', me.id)
        .order('created_at', { ascending: false })
        .limit(HELD_ALERTS)
      if (error) throw error
      // Checked after the wait, so that one member's alerts aren't put into the state of the next.
      if (isSignedInNow(get)(me.id)) set({ cheatingAlerts: data.map(toCheatingAlert) })
    }),

  markCheatingAlertAsRead: alertId =>
    attempt('Mark cheating alert as read error:', undefined, async () => {
      const { error } = await supabase.from('cheating_alerts').update({ read: true }).eq('id', alertId)
      if (error) throw error
      // Builds new objects instead of changing the held ones; an id that isn't held changes no
      // alert.
      set(({ cheatingAlerts }) => ({
        cheatingAlerts: cheatingAlerts.map(one => (one.id === alertId ? { ...one, read: true } : one)),
      }))
    }),

  deleteCheatingAlert: alertId =>
    attempt('Delete cheating alert error:', false, async () => {
      const { error } = await supabase.from('cheating_alerts').delete().eq('id', alertId)
      if (error) throw error
      // Filters the list as it is now, not as it was before the request.
      set(({ cheatingAlerts }) => ({ cheatingAlerts: cheatingAlerts.filter(({ id }) => id !== alertId) }))
      return true
    }),
})
