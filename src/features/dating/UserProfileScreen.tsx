/*
 * Loads the profile named in the route and shows it with what can be done about it. The outer
 * component settles whether there is a profile to show; Profile then lays out the page, and
 * Decisions handles liking and matches. Whether the profile is the member's own is worked out once
 * in Profile and switches off liking, starters, reporting and the compatibility query.
 */
import { useQuery } from '@tanstack/react-query'
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { useApp } from '#/state/store'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { radius, shadow, space } from '#/ui/metrics'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Screen } from '#/ui/Screen'
import { Sheet } from '#/ui/Sheet'
import { Touchable } from '#/ui/Touchable'
import { type ToneName, useTheme } from '#/ui/theme'
import { calculateCompatibility } from './compatibility'
import { type DatingProfile, useDatingProfile } from './datingProfiles'
import { removeFromDeck } from './deck'
import { likeUser } from './likes'
import { MatchButtons } from './MatchButtons'
import { MediaGrid } from './MediaGrid'
import { useMatches } from './matches'
import { ProfileHero } from './ProfileHero'
import { ProfileSections } from './ProfileSections'
import { Starters } from './Starters'
import { WaitingWithText } from './WaitingWithText'

/** One member's dating profile, as others see it. */
export function UserProfileScreen() {
  const { userId } = useLocalSearchParams<{ userId: string }>()
  // Null means that there is no such profile, while undefined means that it is still loading or
  // has failed. The checks below rely on this difference.
  const { data: profile, isError, refetch } = useDatingProfile(userId)

  // A profile at hand is shown even if isError is set as well. The key remounts the page for
  // another member, so an open menu does not carry over.
  if (profile) return <Profile key={userId} profile={profile} />
  return (
    <Screen title="Dating Profile">
      {profile === null ? (
        <EmptyState icon="person-outline" title="Profile not found" />
      ) : isError ? (
        <ErrorState title="Failed to load profile" onRetry={refetch} />
      ) : (
        <WaitingWithText text="Loading profile..." />
      )}
    </Screen>
  )
}

function Profile({ profile }: { profile: DatingProfile }) {
  const member = profile.user_id
  const name = profile.user?.full_name
  // With nobody signed in this compares undefined with the id, so the profile counts as somebody
  // else's.
  const isOwn = useApp(state => state.currentUser?.id) === member
  const reportContent = useApp(state => state.reportContent)
  // One state for both overlays, so they are never open together: choosing "Report Profile"
  // replaces the menu with the report form.
  const [open, setOpen] = useState<'menu' | 'report' | null>(null)
  const close = () => setOpen(null)

  // The page does not wait for this. ProfileHero gets undefined until the number arrives, or if it
  // cannot be had.
  const compatibility = useQuery({
    queryKey: ['dating compatibility', member],
    queryFn: () => calculateCompatibility(member),
    enabled: !isOwn,
  })

  const share = () => alert('Share Profile', `Check out ${name || 'this profile'} on Tethervow Dating!`)

  return (
    <Screen
      title={name || 'Dating Profile'}
      width="narrow"
      actions={
        <>
          <IconButton icon="share-outline" label="Share profile" onPress={share} />
          {!isOwn && <IconButton icon="ellipsis-horizontal" label="More" onPress={() => setOpen('menu')} />}
        </>
      }
    >
      <ProfileHero profile={profile} compatibility={compatibility.data} />
      <Decisions member={member} isOwn={isOwn} />
      {!isOwn && <Starters profile={profile} />}
      <ProfileSections profile={profile} />
      <MediaGrid profile={profile} />

      <Sheet visible={open === 'menu'} title={name || 'Dating Profile'} onClose={close}>
        <ListRow icon="flag-outline" tone="danger" title="Report Profile" onPress={() => setOpen('report')} />
        <ListRow icon="close" tone="neutral" title="Cancel" onPress={close} />
      </Sheet>
      <ReportContentModal
        visible={open === 'report'}
        contentType="profile"
        reportedUserId={member}
        onReport={reportContent}
        onClose={close}
      />
    </Screen>
  )
}

/**
 * Shows one of three rows: an empty one while matches load, the match's own buttons if the two
 * have matched, or else pass, super like and like.
 */
function Decisions({ member, isOwn }: { member: string; isOwn: boolean }) {
  const matches = useMatches()
  // If the matches could not be loaded this is undefined too, and the buttons for liking appear.
  const match = matches.data?.find(({ matched_user }) => matched_user.id === member)
  const like = async (isSuperLike: boolean) => {
    try {
      // Everything after this line needs the like to have succeeded. On a failure the card stays
      // in the deck and the catch words the alert by the kind of like.
      const { isMatch } = await likeUser(member, isSuperLike)
      removeFromDeck(member)
      // A match has its own greeting.
      if (isMatch) return
      if (isSuperLike) alert('Super Liked!', 'Your super like has been sent')
      else alert('Liked!', 'Your like has been sent')
    } catch (error) {
      const failure = isSuperLike ? 'Failed to super like user' : 'Failed to like user'
      alert('Error', reasonOf(error, failure))
    }
  }
  // Nothing that changes under the finger.
  if (matches.isLoading) return <View style={styles.decisions} />
  if (match) {
    return (
      <View style={[styles.decisions, styles.match]}>
        <MatchButtons match={match} />
      </View>
    )
  }
  return (
    <View style={styles.decisions}>
      <Round icon="close" label="Pass" tone="danger" onPress={goBack} />
      <Round
        icon="star"
        label="Super like"
        tone="primary"
        small
        disabled={isOwn}
        onPress={() => like(true)}
      />
      <Round icon="heart" label="Like" tone="success" disabled={isOwn} onPress={() => like(false)} />
    </View>
  )
}

interface RoundProps {
  icon: IconName
  label: string
  tone: ToneName
  /**
   * Makes the button 54 across instead of 64.
   */
  small?: boolean
  disabled?: boolean
  onPress: () => void
}

/**
 * The icon is half the button's width: 32 in a large one, 27 in a small one.
 */
function Round({ icon, label, tone, small = false, disabled, onPress }: RoundProps) {
  const { tones } = useTheme()
  const size = small ? 54 : 64
  return (
    <Touchable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={[styles.round, { width: size, height: size, backgroundColor: tones[tone].fill }]}
    >
      <Icon name={icon} size={size / 2} color="#FFFFFF" />
    </Touchable>
  )
}

/**
 * The minimum height of 64 equals a large round button, so the empty row shown while matches load
 * already takes the room the buttons need.
 */
const styles = StyleSheet.create({
  decisions: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xl,
    minHeight: 64,
  },
  match: { gap: space.m },
  round: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.round, ...shadow.card },
})
