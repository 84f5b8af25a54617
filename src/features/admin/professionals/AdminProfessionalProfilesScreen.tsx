/*
 * Lists either applications or professional profiles under a shared segmented header and opens the
 * matching sheet for a pressed card. The chosen tab decides which query is switched on, which list
 * is rendered and what a failure message says. One state holds the opened item for both tabs, and
 * a sheet appears only if that item is found through the list on show.
 */
import { useState } from 'react'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { asListed } from '#/features/admin/staffPages'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { inWords } from '#/lib/text'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { ApplicationSheet } from './ApplicationSheet'
import { ProfileSheet } from './ProfileSheet'
import {
  type Application,
  type Profile,
  ratingOf,
  useApplications,
  useProfiles,
  useTotals,
} from './professionals'
import { StatusBadge } from './StatusBadge'

const TITLE = 'Professional Profiles'

/** Where staff decide who becomes a professional, and who stays one. */
export const AdminProfessionalProfilesScreen = () => (
  <StaffGate title={TITLE} atLeast="moderator">
    <Professionals />
  </StaffGate>
)

type Tab = 'applications' | 'profiles'

function Professionals() {
  const [tab, setTab] = useState<Tab>('applications')
  // Hooks must run on every render, so both lists are requested here and the flag tells each
  // whether its tab is showing.
  const applications = useApplications(tab === 'applications')
  const profiles = useProfiles(tab === 'profiles')
  const totals = useTotals()
  const [opened, setOpened] = useState<Application | Profile | null>(null)
  const close = () => setOpened(null)
  // The sheets get what asListed returns for the opened item, not the item remembered at the
  // press. When it returns nothing, no sheet is rendered.
  const application = asListed(applications, opened)
  const profile = asListed(profiles, opened)

  // A total of 0 reads "Profiles (0)", while one that has not arrived reads "Profiles (…)";
  // testing for truth would mix the two up.
  const titleOf = (name: string, count: number | null | undefined) => `${name} (${count ?? '…'})`
  const header = (
    <Segmented
      label="What is listed"
      value={tab}
      onChange={setTab}
      options={[
        { value: 'applications', title: titleOf('Applications', totals.data?.applications) },
        { value: 'profiles', title: titleOf('Profiles', totals.data?.profiles) },
      ]}
    />
  )
  // Props common to both lists. The failure handler closes over the current tab, which doubles as
  // the plural noun in its messages.
  const frame = (empty: string) => ({
    title: TITLE,
    header,
    empty: <EmptyState icon="person-add-outline" title={empty} />,
    onFailure: (error: Error) => {
      console.warn(`Error loading ${tab}:`, error)
      alert('Error', `Failed to load ${tab}`)
    },
  })

  // Both branches return a StaffList in the same place, so without differing keys React would
  // reuse one instance and carry its internal state from tab to tab.
  if (tab === 'applications') {
    return (
      <StaffList
        key={tab}
        {...frame('No applications')}
        query={applications}
        renderItem={item => (
          <ProfessionalCard
            item={item}
            name={item.user?.full_name || 'Unknown'}
            status={item.status}
            note={`Applied ${shortDate(item.created_at)}`}
            onPress={() => setOpened(item)}
          />
        )}
      >
        {application && <ApplicationSheet application={application} onClose={close} />}
      </StaffList>
    )
  }
  return (
    <StaffList
      key={tab}
      {...frame('No professional profiles')}
      query={profiles}
      renderItem={item => (
        <ProfessionalCard
          item={item}
          name={item.full_name || 'Professional'}
          status={item.approval_status}
          note={ratingOf(item)}
          onPress={() => setOpened(item)}
        />
      )}
    >
      {profile && <ProfileSheet profile={profile} onClose={close} />}
    </StaffList>
  )
}

/**
 * The two kinds of item keep name and status in different fields, so the caller resolves these and
 * the card reads only what both share: role, email and user.
 */
interface CardProps {
  item: Application | Profile
  name: string
  status: string
  note: string
  onPress: () => void
}

const ProfessionalCard = ({ item, name, status, note, onPress }: CardProps) => (
  <Card onPress={onPress} label={`${name}, ${item.role?.name}, ${inWords(status)}`}>
    <MemberHead
      leading={<Avatar name={name} uri={item.user?.profile_picture} />}
      name={name}
      badges={<StatusBadge status={status} />}
      lines={[item.email, item.role?.name]}
    />
    <Text variant="small" color="secondary">
      {note}
    </Text>
  </Card>
)
