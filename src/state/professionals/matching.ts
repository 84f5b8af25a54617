import { supabase } from '#/lib/supabase'
import { canProfessionalAcceptSession as checkAcceptance } from './acceptance'
import type { ProfessionalProfile } from './ownProfile'
import type { ProfessionalRole } from './roles'

/** What members learn about a professional. */
export type PublicProfessional = Omit<
  ProfessionalProfile,
  | 'credential_documents'
  | 'approved_by'
  | 'approved_at'
  | 'rejection_reason'
  | 'quiet_hours_start'
  | 'quiet_hours_end'
  | 'quiet_hours_timezone'
> & { time_zone: string | null }

export interface ProfessionalMatch {
  profile: PublicProfessional
  role: ProfessionalRole
  /** How it stands at this moment: "online", "away", "busy" or "offline". */
  status: string
  session_count: number
  match_score: number
  match_reasons: string[]
}

interface MatchOptions {
  roleId?: string | undefined
  excludeProfessionalId?: string | undefined
  minRating?: number | undefined
  /** Only those who could take a live session now. */
  requiresOnlineOnly?: boolean
  location?: string | undefined
}

/** The professionals for the member, best first. The backend knows who can be offered. */
export async function findMatchingProfessionals(options: MatchOptions, limit = 5) {
  const { data } = await supabase
    .rpc('find_professionals', {
      p_role_id: options.roleId,
      p_online_only: options.requiresOnlineOnly ?? false,
      p_excluded_id: options.excludeProfessionalId,
      p_min_rating: options.minRating,
      p_location: options.location,
      p_limit: limit,
    })
    .throwOnError()
  return data as unknown as ProfessionalMatch[]
}

/** Who of a role could best take a live session now; null when nobody can. */
export async function getBestMatchForRole(roleId: string, location?: string) {
  const [best] = await findMatchingProfessionals(
    { roleId, location, requiresOnlineOnly: true, minRating: 0 },
    1,
  )
  return best ?? null
}

/** Whether a professional could take one more live session now. */
export const canProfessionalAcceptSession = async (professionalId: string) =>
  (await checkAcceptance(professionalId)).canAccept
