/*
 * Shows the profile of the member named in the route, with a grid of their posts or reels. The
 * screen first settles whether the member is loaded, absent or failed, and mounts Profile only
 * once there is one. Profile holds the chosen tab and the opened tile: the tab decides which
 * content is read, and pressing a tile opens a video or photo viewer over the list. Reloading the
 * profile is passed down, so that both the list and the follow button can bring the counts up to
 * date.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { inFigures } from '#/lib/text'
import { usePresence } from '#/state/presence/usePresence'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import type { IconName } from '#/ui/iconProps'
import { List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { PhotoViewer } from '#/ui/PhotoViewer'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { Loading, Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { VideoViewer } from '#/ui/VideoViewer'
import { ContentTile } from './ContentTile'
import { MemberRelationship } from './MemberRelationship'
import { type ContentKind, type Tile, useMemberContent } from './memberContent'
import { type MemberProfile, useMemberProfile } from './memberProfile'
import { ProfileActions } from './ProfileActions'
import { VerificationBadges } from './VerificationBadges'

/** One member, as others see them. */
export function UserProfileScreen() {
  const { userId } = useLocalSearchParams<{ userId: string }>()
  const { data: member, isError, refetch } = useMemberProfile(userId)

  // A loaded member is tested first, so a later failed refetch does not replace the page with an
  // error. The key remounts Profile for another member, which resets the tab and closes any opened
  // tile.
  if (member) return <Profile key={member.id} member={member} reload={refetch} />
  return (
    <Screen title="Profile">
      {member === null && <EmptyState icon="person-outline" title="User not found" />}
      {member === undefined && (isError ? <ErrorState onRetry={refetch} /> : <ProfileSkeleton />)}
    </Screen>
  )
}

const tabs: { value: ContentKind; title: string; icon: IconName }[] = [
  { value: 'posts', title: 'Posts', icon: 'grid-outline' },
  { value: 'reels', title: 'Reels', icon: 'film-outline' },
]

/**
 * Keyed by the same values as the tabs, so the chosen tab picks its empty message directly.
 */
const nothing = {
  posts: <EmptyState icon="grid-outline" tone="neutral" title="No posts yet" />,
  reels: <EmptyState icon="film-outline" tone="neutral" title="No reels yet" />,
}

interface Props {
  member: MemberProfile
  reload: () => Promise<unknown>
}

function Profile({ member, reload }: Props) {
  const [tab, setTab] = useState<ContentKind>('posts')
  // The tile on view, or null for none. Setting it opens a viewer, and close sets it back.
  const [open, setOpen] = useState<Tile | null>(null)
  // Follows the tab: switching it asks for the other kind of content of the same member.
  const published = useMemberContent(tab, member.id)
  const close = () => setOpen(null)

  // The list gets the content query with its refetch replaced, so one refresh reads both the tiles
  // and the profile with its counts. A tile with a video opens the video viewer even if it has
  // photos too, which is why the photo viewer tests for the absence of a video.
  return (
    <Screen title={member.fullName} heading={<View />} fixed>
      <List
        query={{ ...published, refetch: () => Promise.all([published.refetch(), reload()]) }}
        numColumns={3}
        header={
          <View style={styles.header}>
            <Person member={member} reload={reload} />
            <MemberRelationship member={member} />
            <Segmented label="Show" options={tabs} value={tab} onChange={setTab} />
          </View>
        }
        empty={nothing[tab]}
        skeleton={<Skeleton height={240} />}
        renderItem={tile => <ContentTile tile={tile} onOpen={setOpen} />}
      />
      {open?.video && <VideoViewer uri={open.video} label={open.text || 'Reel'} onClose={close} />}
      {open && !open.video && (
        <PhotoViewer photos={open.photos} label={open.text || 'Post'} onClose={close} />
      )}
    </Screen>
  )
}

function Person({ member, reload }: Props) {
  const myId = useApp(state => state.currentUser?.id)
  // Undefined until the store holds a status for this member, hence the optional step.
  const presence = useApp(state => state.userStatuses[member.id]?.statusType)
  // Takes a list of ids; the status itself is read from the store by the line above.
  usePresence([member.id])
  // The actions are left out when the profile is the viewer's own, so nobody is offered to follow
  // or block themselves here.
  return (
    <View style={styles.person}>
      <Avatar name={member.fullName} uri={member.profilePicture} size={100} status={presence} />
      <View style={styles.name}>
        <Text variant="title" align="center" style={styles.shrink}>
          {member.fullName}
        </Text>
        {member.verifications.phone && <VerifiedMark label="Phone verified" size={22} />}
      </View>
      <View style={styles.counts}>
        <Count value={member.postCount} label="Posts" />
        <Count value={member.followerCount} label="Followers" />
        <Count value={member.followingCount} label="Following" />
      </View>
      {member.id !== myId && <ProfileActions member={member} reload={reload} />}
      <VerificationBadges verifications={member.verifications} />
    </View>
  )
}

/**
 * The null level overrides the one a heading text would otherwise have, as a number is no section
 * title.
 */
const Count = ({ value, label }: { value: number; label: string }) => (
  <View style={styles.count}>
    <Text variant="heading" level={null}>
      {inFigures(value)}
    </Text>
    <Text variant="small" color="secondary">
      {label}
    </Text>
  </View>
)

/**
 * Follows the shape of Person, with a round picture of the same 100 points, so that the page
 * shifts little when the member arrives.
 */
const ProfileSkeleton = () => (
  <View style={styles.person}>
    <Skeleton width={100} height={100} round />
    <Skeleton width={180} height={28} />
    <View style={styles.rows}>
      <Loading rows={3} />
    </View>
  </View>
)

/**
 * The name may shrink inside a row capped at the full width, which leaves room for the verified
 * mark beside a long name.
 */
const styles = StyleSheet.create({
  header: { gap: space.l, paddingBottom: space.m },
  person: { alignItems: 'center', gap: space.l },
  name: { flexDirection: 'row', alignItems: 'center', gap: space.s, maxWidth: '100%' },
  shrink: { flexShrink: 1 },
  counts: { flexDirection: 'row', gap: space.xxl },
  count: { alignItems: 'center', minWidth: 64 },
  rows: { alignSelf: 'stretch' },
})
