import { useOwnProfessionalProfile } from './ownProfile'

/** Undefined while it isn't known. */
export function useIsProfessional() {
  const { data } = useOwnProfessionalProfile()
  return data === undefined ? undefined : data?.approval_status === 'approved'
}
