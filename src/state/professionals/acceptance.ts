import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

interface AcceptanceCheck {
  canAccept: boolean
  /** Why not, such as "Professional is in quiet hours". */
  reason?: string
}

/** Whether a professional could take one more live session from the member now. The backend knows. */
export const canProfessionalAcceptSession = (professionalId: string): Promise<AcceptanceCheck> =>
  attempt(
    'Error checking professional availability:',
    { canAccept: false, reason: 'Error checking availability' },
    async () => {
      const { data: reason } = await supabase
        .rpc('why_professional_cannot_accept', { p_id: professionalId })
        .throwOnError()
      return reason ? { canAccept: false, reason } : { canAccept: true }
    },
  )

/**
 * Sets every professional who is in their quiet hours to "busy", for good. Admins only. Members see them as busy without
 * it.
 */
export const enforceQuietHoursForAllProfessionals = () =>
  attempt('Error enforcing quiet hours:', undefined, async () => {
    await supabase.rpc('enforce_quiet_hours').throwOnError()
  })
