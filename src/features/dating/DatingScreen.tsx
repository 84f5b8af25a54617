/*
 * Decides what a member meets on the discovery tab: a notice for minors, an invitation to create a
 * profile, or the stack of cards. Discovery loads the member's own profile and refreshes it
 * whenever the tab gains focus; the cards are renewed as well, provided that the profile has an
 * age. Offered then holds back the cards from a suspended profile or one without an age. The deck
 * is shared through the deck module, so the refresh button and the stack need no link between
 * them.
 */
import { router, useFocusEffect } from 'expo-router'
import { useCallback, useDeferredValue } from 'react'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { IconButton } from '#/ui/IconButton'
import type { IconName } from '#/ui/iconProps'
import { Screen } from '#/ui/Screen'
import { useRouteExists } from '#/ui/useRouteExists'
import { CardStack } from './CardStack'
import { type OwnDatingProfile, useIsMinor, useOwnDatingProfile } from './datingProfiles'
import { dealCards, renewCards, useDeck } from './deck'
import { SeenEveryone } from './SeenEveryone'
import { WaitingWithText } from './WaitingWithText'

const editProfile = () => router.push('/dating/profile-setup')

/**
 * False for a missing profile as well as for a missing age, so callers needn't check the profile
 * first.
 */
const hasAge = (profile: OwnDatingProfile | null | undefined) => Boolean(profile?.age)

/** The tab where members find one another. */
export function DatingScreen() {
  // Discovery is mounted for signed-in members alone, so its hooks don't load a profile when
  // nobody is signed in.
  const isSignedIn = useApp(state => state.currentUser !== null)
  return isSignedIn ? <Discovery /> : null
}

function Discovery() {
  const { data: profile, isError, refetch } = useOwnDatingProfile()
  const isReady = hasAge(profile)
  const isMinor = useIsMinor()

  // What was changed on the screens that this one leads to shows at once.
  useFocusEffect(
    useCallback(() => {
      // Besides gaining focus, a change of isReady runs this too: when the profile arrives with an
      // age while the tab is open, the cards are renewed then.
      if (isReady) void renewCards()
    }, [isReady]),
  )
  // Kept apart from the effect above so that a change of isReady doesn't fetch the profile a
  // second time. The useCallback matters: with a new function at each render the effect would run
  // again each time, and every refetch could set off the next.
  useFocusEffect(
    useCallback(() => {
      void refetch()
    }, [refetch]),
  )

  // The order counts. Minors are turned away before the profile is looked at, and a loaded profile
  // comes before the error, so a failed refetch doesn't take the cards away. Null means that there
  // is no profile yet, while undefined means that it is still loading or has failed.
  return (
    <Screen title="Discover" tab fixed actions={profile && <Actions canRefresh={isReady} />}>
      {isMinor ? (
        <EmptyState
          icon="calendar-outline"
          title="Dating is for adults"
          text="Your date of birth says that you are under 18. Please write to us if it is wrong."
        />
      ) : profile ? (
        <Entrance fade={400} style={{ flex: 1 }}>
          <Offered profile={profile} />
        </Entrance>
      ) : profile === null ? (
        <EmptyState
          icon="heart"
          tone="danger"
          title="Create Your Dating Profile"
          text="Set up your dating profile to start discovering amazing people near you!"
          action={<Button title="Get Started" onPress={editProfile} />}
        />
      ) : isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <WaitingWithText />
      )}
    </Screen>
  )
}

/**
 * Shown as buttons in this order, leaving out those whose route doesn't exist.
 */
const places: { icon: IconName; label: string; path: string }[] = [
  { icon: 'chatbubbles-outline', label: 'Matches', path: '/dating/matches' },
  { icon: 'heart-outline', label: 'Likes received', path: '/dating/likes-received' },
  { icon: 'options-outline', label: 'Filters', path: '/dating/filters' },
  { icon: 'person-circle-outline', label: 'Dating profile', path: '/dating/profile-setup' },
]

/**
 * Refresh deals new cards and needs a profile with an age, just like the cards themselves. The
 * other buttons appear with any profile.
 */
function Actions({ canRefresh }: { canRefresh: boolean }) {
  const exists = useRouteExists()
  return (
    <>
      {canRefresh && <IconButton icon="refresh" label="Refresh" onPress={dealCards} />}
      {places
        .filter(({ path }) => exists(path))
        .map(({ path, ...button }) => (
          <IconButton key={path} {...button} onPress={() => router.push(path)} />
        ))}
    </>
  )
}

function Offered({ profile }: { profile: OwnDatingProfile }) {
  // Drawing the next card waits for a card that is flying away.
  const deck = useDeferredValue(useDeck())

  // Comes before the question of age, since adding an age wouldn't lift a suspension. The deck is
  // read above both early returns because hooks must run in the same order at each render.
  if (profile.admin_suspended) {
    const reason = profile.admin_suspended_reason
    // The stock phrase counts as no reason, so the text then starts directly with what the
    // suspension means. A real reason goes first, followed by a blank line.
    const why = reason && reason !== 'No reason provided' ? `Reason: ${reason}\n\n` : ''
    return (
      <EmptyState
        icon="pause-circle-outline"
        tone="warning"
        title="Your dating profile is suspended"
        text={`${why}It isn't shown to anybody, and you can't like others until our team lifts the suspension.`}
      />
    )
  }
  if (!hasAge(profile)) {
    return (
      <EmptyState
        icon="calendar-outline"
        title="How old are you?"
        text="Dating is for adults. Add your age to your profile, and you can discover others and be discovered."
        action={<Button title="Complete Profile" onPress={editProfile} />}
      />
    )
  }
  // A failed deck offers another deal, a ready one says that everyone has been seen, and any other
  // state waits. CardStack receives this as its children beside the deck.
  return (
    <CardStack deck={deck}>
      {deck.state === 'failed' ? (
        <ErrorState onRetry={dealCards} />
      ) : deck.state === 'ready' ? (
        <SeenEveryone />
      ) : (
        <WaitingWithText />
      )}
    </CardStack>
  )
}
