/*
 * Shows a waiting view, a prompt to log in, or a greeting above the member's cards. HomeScreen
 * settles the first two and hands the member down, so the parts below can rely on there being one.
 * Cards holds everything back until the reads that decide its content are in; after that, the
 * invitations and the staff entry judge for themselves whether to appear. The ways to settings, to
 * becoming a professional and to the dashboard are offered only where their routes exist.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { daysSince } from '#/lib/dates'
import { useIsProfessional } from '#/state/professionals/useIsProfessional'
import type { User } from '#/state/records'
import { useIsNewCouple } from '#/state/registry/newCouples'
import { usePartnerPicture } from '#/state/registry/usePartnerPicture'
import { useStartFailure } from '#/state/startFailure'
import { useApp } from '#/state/store'
import { useFirstLoad } from '#/state/useFirstLoad'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { ExpectedCouple } from '#/ui/ExpectedCouple'
import { Icon } from '#/ui/Icon'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'
import { RelationshipCard } from './RelationshipCard'
import { RelationshipInvitation } from './RelationshipInvitation'
import { RelationshipTools } from './RelationshipTools'
import { RequestInvitation } from './RequestInvitation'
import { isFullyVerified, VerificationStatus } from './VerificationStatus'

/** Where the member stands in the registry, and the ways on from there. */
export function HomeScreen() {
  const me = useApp(state => state.currentUser)
  const isLoading = useApp(state => state.isLoading)
  const isUnreachable = useStartFailure(({ retry }) => retry !== null)

  // This must come before the test for a member: a missing one means logged out only when the
  // start has succeeded. A failure that can be retried therefore keeps the waiting view.
  if (isLoading || isUnreachable) {
    return (
      <Screen title="Home" tab bare>
        <View
          role="status"
          style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.l }}
        >
          <Spinner size="large" />
          <Text color="secondary">Loading your profile...</Text>
        </View>
      </Screen>
    )
  }
  if (!me) {
    return (
      <Screen title="Home" tab bare>
        <EmptyState icon="person-circle-outline" title="Please log in to continue" />
      </Screen>
    )
  }
  return (
    <Screen title="Home" tab bare>
      <Greeting me={me} />
      <Entrance scale={0.95} style={{ gap: space.l }}>
        <Cards me={me} />
      </Entrance>
    </Screen>
  )
}

/** They come together: one that came later would push away those beneath it. */
function Cards({ me }: { me: User }) {
  // The getter runs inside the selector, so it has to return the same object while nothing has
  // changed; a new one each time would count as a change at every check.
  const relationship = useApp(state => state.getCurrentUserRelationship())
  const isOnItsWay = useFirstLoad('loadRelationships', 'loadRelationshipRequests')
  // Notices tell whether the member knows of it yet.
  const mayBeNews =
    useFirstLoad('loadNotifications') && daysSince(relationship?.verifiedDate ?? new Date(0)) < 30
  // A relationship already held doesn't wait for the reads, unless it was verified less than 30
  // days ago and the notices are still loading. At 29 days it waits, at 30 it doesn't. A missing
  // date becomes 1970 and so counts as old. Showing the card too early would present a new couple
  // as an ordinary one.
  if ((isOnItsWay && !relationship) || mayBeNews) return <ExpectedCouple />
  return (
    <>
      <RequestInvitation />
      <MyRelationship me={me} />
      <ProfessionalInvitation />
      <StaffEntry me={me} />
    </>
  )
}

function Greeting({ me }: { me: User }) {
  const exists = useRouteExists()
  // Ana Maria Reyes is greeted as Ana; a name without a space is used whole.
  const [firstName] = me.fullName.split(' ')
  // Made ahead of the choice below, so the picture is the same whether or not it can be pressed.
  const picture = <Avatar name={me.fullName} uri={me.profilePicture} size={56} />
  return (
    <Entrance
      rise={30}
      style={{ flexDirection: 'row', alignItems: 'center', gap: space.l, paddingTop: space.s }}
    >
      <View style={{ flex: 1, gap: space.xs }}>
        <View>
          <Text color="secondary">Welcome back,</Text>
          <Text variant="title">{firstName} 👋</Text>
        </View>
        {isFullyVerified(me.verifications) && (
          <Badge title="Verified Account" tone="verified" icon="shield-checkmark" />
        )}
      </View>
      {exists('/settings') ? (
        <Touchable
          aria-label="Settings"
          onPress={() => router.push('/settings')}
          style={{ borderRadius: radius.round }}
        >
          {picture}
        </Touchable>
      ) : (
        picture
      )}
    </Entrance>
  )
}

function MyRelationship({ me }: { me: User }) {
  const relationship = useApp(state => state.getCurrentUserRelationship())
  // Both hooks run even without a relationship, since hooks can't be called conditionally; they
  // take the missing one as it is.
  const partnerPicture = usePartnerPicture(relationship)
  const isNew = useIsNewCouple(relationship)
  // The tools need a verified relationship, while a pending one gets just its card. The
  // verification status depends on the member alone and shows in either case.
  return (
    <>
      {relationship ? (
        <RelationshipCard
          relationship={relationship}
          isNew={isNew}
          owner={me}
          partnerPicture={partnerPicture}
        />
      ) : (
        <RelationshipInvitation />
      )}
      <VerificationStatus verifications={me.verifications} />
      {relationship?.status === 'verified' && <RelationshipTools relationshipId={relationship.id} />}
    </>
  )
}

function ProfessionalInvitation() {
  const { tones } = useTheme()
  const path = '/settings/become-professional'
  const isThere = useRouteExists()(path)
  const isProfessional = useIsProfessional()
  // Only a definite false shows the card. Any other value, such as undefined while the answer
  // isn't known, hides it, so it doesn't flash up for someone who is a professional already.
  if (!isThere || isProfessional !== false) return null
  return (
    <Card title="Become a Professional" action={<Icon name="briefcase-outline" color={tones.primary.text} />}>
      <Text variant="strong">Share Your Expertise</Text>
      <Text color="secondary">
        Join our network of verified professionals and help others with your knowledge and experience. Get
        started in just a few simple steps.
      </Text>
      <Button
        title="Get Started"
        variant="tinted"
        trailingIcon="arrow-forward"
        accessibilityLabel="Get Started: become a professional"
        onPress={() => router.push(path)}
      />
    </Card>
  )
}

/**
 * Serves as the list of roles that get the entry as well as their names: a role not found here
 * yields undefined, and the entry is left out.
 */
const staffRoles = new Map([
  ['super_admin', 'Super Admin'],
  ['admin', 'Admin'],
  ['moderator', 'Moderator'],
])

function StaffEntry({ me }: { me: User }) {
  const { tones } = useTheme()
  const exists = useRouteExists()
  const role = staffRoles.get(me.role)
  // Both are needed: a moderator sees Moderator Control Panel, but only in an app that has the
  // /admin route.
  if (!role || !exists('/admin')) return null
  return (
    <Card>
      <ListRow
        icon="settings-outline"
        title="Admin Dashboard"
        subtitle={`${role} Control Panel`}
        trailing={<Icon name="shield-outline" size={22} color={tones.primary.text} />}
        onPress={() => router.push('/admin')}
      />
    </Card>
  )
}
