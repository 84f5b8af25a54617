import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { readOwnProfile, readPendingApplication } from '#/state/professionals/ownProfile'
import { type ProfessionalRole, readActiveRoles } from '#/state/professionals/roles'
import { useApp } from '#/state/store'
import type { CredentialDocument } from './credentialDocuments'

/** What a member says of themselves as a professional. */
export interface Application {
  role: ProfessionalRole | undefined
  bio: string
  location: string
  credentials: string[]
  credentialDocuments: CredentialDocument[]
}

/** What the form begins with: the profile there is, and over it the application that waits. */
async function readStart(userId: string) {
  const [roles, profile, pending] = await Promise.all([
    readActiveRoles(),
    readOwnProfile(userId),
    readPendingApplication(userId),
  ])
  const data = (pending?.application_data ?? {}) as Partial<Application>
  const said = pending ? data : profile
  const start: Application = {
    role: pending?.role ?? roles.find(({ id }) => id === profile?.role_id),
    bio: said?.bio ?? '',
    location: said?.location ?? '',
    credentials: said?.credentials ?? [],
    credentialDocuments:
      (profile?.credential_documents as unknown as CredentialDocument[] | undefined) ??
      data.credentialDocuments ??
      [],
  }
  return { roles, hasProfile: profile !== null, isWaiting: pending !== null, start }
}

/** Read anew for every visit: an outdated form would undo what has changed. */
export function useApplicationStart() {
  const userId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: ['professional application', userId],
    queryFn: () => readStart(userId ?? ''),
    enabled: userId !== undefined,
    staleTime: 0,
    gcTime: 0,
  })
}

/** Sends it to staff: as a change of the profile there is, or as an application. */
export const submitApplication = ({ role, ...details }: Application, hasProfile: boolean) =>
  supabase
    .rpc(hasProfile ? 'resubmit_professional_profile' : 'apply_as_professional', {
      p_role_id: role?.id ?? '',
      p_details: details as never,
    })
    .throwOnError()
