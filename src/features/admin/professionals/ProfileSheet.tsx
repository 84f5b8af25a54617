/*
 * Shows a professional's profile and offers three decisions: suspend or activate, pause or resume,
 * and delete. Titles and tones follow the profile as it was passed in. The work itself is left to
 * functions in professionals, which ask for confirmation and receive onClose to hand on.
 */
import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { dateAndTime } from '#/lib/dates'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { ProfessionalDetails } from './ProfessionalDetails'
import {
  deleteProfile,
  type Profile,
  ratingOf,
  toggleProfileStatus,
  toggleServiceStatus,
} from './professionals'

interface Props {
  /**
   * Treated as a snapshot: the sheet keeps no copy of its own and changes only when a new object
   * is passed in.
   */
  profile: Profile
  onClose: () => void
}

/** A professional, and what staff can do about them. */
export function ProfileSheet({ profile, onClose }: Props) {
  // Every status but 'approved' offers activation, so a suspended and a rejected profile get the
  // same button. toggleProfileStatus makes the same test, and the two must stay alike or the
  // button would announce the opposite of what happens.
  const isApproved = profile.approval_status === 'approved'
  return (
    <Sheet visible title="Profile Details" onClose={onClose}>
      <ProfessionalDetails item={profile} name={profile.full_name} status={profile.approval_status} />
      <View style={{ gap: space.s }}>
        <Text variant="heading">Profile Information</Text>
        <Fact label="Rating:" value={ratingOf(profile)} />
        <Fact label="Approved At:" value={profile.approved_at ? dateAndTime(profile.approved_at) : 'N/A'} />
      </View>
      <View style={{ gap: space.s }}>
        <Text variant="heading">Profile Management</Text>
        <Decisions
          about={profile.full_name}
          decisions={[
            {
              title: isApproved ? 'Suspend Professional' : 'Activate Professional',
              tone: isApproved ? 'warning' : 'success',
              // Wrapped in a function so that nothing starts until the decision is taken.
              take: () => toggleProfileStatus(profile, onClose),
            },
            {
              title: profile.is_active ? 'Pause Service' : 'Resume Service',
              // Works on is_active, apart from the approval: an approved professional can be
              // paused and stay approved.
              take: () => toggleServiceStatus(profile, onClose),
            },
            { title: 'Delete Profile', tone: 'danger', take: () => deleteProfile(profile, onClose) },
          ]}
        />
      </View>
    </Sheet>
  )
}
