/*
 * Lets admins browse dating profiles, matches and likes, and see totals. Dating holds the tab, the
 * search text and the decision being made, and hands the search to the query of each list. A
 * button on a ProfileCard puts the profile and the action into state, which opens a
 * ProfileActionSheet over the list. The tab with the totals returns early, without a search field
 * or a list.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Figure } from '#/features/admin/Figure'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { asListed } from '#/features/admin/staffPages'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { useSettled } from '#/lib/useSettled'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { SearchField } from '#/ui/SearchField'
import { Segmented } from '#/ui/Segmented'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import {
  type StaffProfile,
  useDatingTotals,
  useStaffLikes,
  useStaffMatches,
  useStaffProfiles,
} from './datingLists'
import { type Action, ProfileActionSheet } from './ProfileActionSheet'
import { ProfileCard } from './ProfileCard'

const TITLE = 'Dating Management'

/** Where admins look after dating. */
export const AdminDatingScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Dating />
  </StaffGate>
)

/**
 * The values double as words in messages, such as "No matches found" and "Failed to load likes",
 * so they have to read well there.
 */
const tabs = [
  { value: 'profiles', title: 'Profiles' },
  { value: 'matches', title: 'Matches' },
  { value: 'likes', title: 'Likes' },
  { value: 'stats', title: 'Stats' },
] as const
type Tab = (typeof tabs)[number]['value']

/**
 * The part of a user that a name and an avatar need, which lets nameOf and Pair serve both matches
 * and likes.
 */
interface Named {
  full_name: string | null
  profile_picture: string | null
}

/** A colleague may have been faster. */
const isDone = (action: Action, { admin_suspended, admin_limited }: StaffProfile) =>
  (action === 'suspend' && admin_suspended) || (action === 'limit' && admin_limited)

/**
 * An empty name counts as missing too, as does a user who is null.
 */
const nameOf = (user: Named | null) => user?.full_name || 'Unknown'

function Dating() {
  const [tab, setTab] = useState<Tab>('profiles')
  const [search, setSearch] = useState('')
  // Profile and action are set together, so an action cannot be left over for another profile.
  const [open, setOpen] = useState<{ profile: StaffProfile; action: Action } | null>(null)
  // The search is kept above the tabs, so it goes along when the tab changes. Trimming makes "anna
  // " the same search as "anna".
  const searched = useSettled(search.trim())
  // Hooks have to run in the same order on each render, so the three lists are asked for here,
  // before the early returns. The first argument tells each whether its tab is showing.
  const profiles = useStaffProfiles(tab === 'profiles', searched)
  // Looks up the opened profile through the loaded list, so that the sheet does not work with the
  // copy from the moment of the tap.
  const profile = asListed(profiles, open?.profile)
  const matches = useStaffMatches(tab === 'matches', searched)
  const likes = useStaffLikes(tab === 'likes', searched)

  const switcher = <Segmented label="What is listed" value={tab} onChange={setTab} options={tabs} />
  if (tab === 'stats') {
    return (
      <Screen title={TITLE}>
        {switcher}
        <Stats />
      </Screen>
    )
  }

  // What the three lists have in common. It is built on each render, so its texts follow the
  // current tab.
  const frame = {
    title: TITLE,
    header: (
      <>
        {switcher}
        <SearchField label="Search" value={search} onChange={setSearch} />
      </>
    ),
    empty: <EmptyState icon="search" title={`No ${tab} found`} />,
    onFailure: (error: Error) => {
      console.warn(`Error loading dating ${tab}:`, error)
      alert('Error', reasonOf(error, `Failed to load ${tab}`))
    },
  }
  // The three lists stand in the same place of the tree, so React would reuse one StaffList for
  // them. The key gives each tab a fresh one, and no state is carried over.
  if (tab === 'matches') {
    return (
      <StaffList
        key={tab}
        {...frame}
        query={matches}
        renderItem={({ user1, user2, matched_at }) => (
          <Pair
            people={[user1, user2]}
            icon="heart"
            title={`${nameOf(user1)} & ${nameOf(user2)}`}
            note={`Matched ${shortDate(matched_at)}`}
          />
        )}
      />
    )
  }
  if (tab === 'likes') {
    return (
      <StaffList
        key={tab}
        {...frame}
        query={likes}
        renderItem={({ liker, liked, is_super_like }) => (
          <Pair
            people={[liker, liked]}
            icon="arrow-forward"
            title={`${nameOf(liker)} liked ${nameOf(liked)}`}
            isSuperLike={is_super_like}
          />
        )}
      />
    )
  }
  // The sheet is shown while the profile is still found and the decision is still open. If
  // admin_suspended is already set, a sheet for suspending disappears, whereas badge and delete do
  // not count as done.
  return (
    <StaffList
      key={tab}
      {...frame}
      query={profiles}
      renderItem={profile => (
        <ProfileCard profile={profile} onAction={action => setOpen({ profile, action })} />
      )}
    >
      {open && profile && !isDone(open.action, profile) && (
        <ProfileActionSheet action={open.action} profile={profile} onClose={() => setOpen(null)} />
      )}
    </StaffList>
  )
}

interface PairProps {
  /**
   * Either may be null, in which case "Unknown" is shown without a picture.
   */
  people: [Named | null, Named | null]
  icon: IconName
  title: string
  note?: string
  isSuperLike?: boolean
}

function Pair({ people: [one, other], icon, title, note, isSuperLike = false }: PairProps) {
  const { tones } = useTheme()
  return (
    <Card style={{ flexDirection: 'row', alignItems: 'center' }}>
      <Avatar name={nameOf(one)} uri={one?.profile_picture} />
      <Icon name={icon} size={18} color={tones.danger.text} />
      <Avatar name={nameOf(other)} uri={other?.profile_picture} />
      <View style={{ flex: 1, gap: space.xs }}>
        <Text variant="strong">{title}</Text>
        {note && (
          <Text variant="small" color="secondary">
            {note}
          </Text>
        )}
        {isSuperLike && <Badge title="Super Like" tone="primary" icon="star" />}
      </View>
    </Card>
  )
}

/**
 * A component of its own, so that the totals are asked for when the tab with them is opened and
 * not before.
 */
function Stats() {
  const totals = useDatingTotals()
  // Has to come before the check for data: a failed first load has no data either and would look
  // like loading. If a later reload fails, the figures stay.
  if (totals.isLoadingError) return <ErrorState onRetry={totals.refetch} />
  if (!totals.data) return <Loading rows={2} />
  // Each count can be missing on its own and is then shown as 0.
  const { profiles, active, matches, likes } = totals.data
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.m }}>
      <Figure icon="people" value={profiles ?? 0} title="Total Profiles" />
      <Figure icon="pulse" value={active ?? 0} title="Active Profiles" />
      <Figure icon="sparkles" value={matches ?? 0} title="Total Matches" />
      <Figure icon="heart" value={likes ?? 0} title="Total Likes" />
    </View>
  )
}
