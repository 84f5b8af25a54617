/*
 * Loads the member's own profile, shows a short notice and then moves on to the
 * '/dating/user-profile' screen with their id. A profile starts the timer, null means there is
 * none yet and offers the form, and undefined means the answer is still awaited or has failed.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { useOwnDatingProfile } from './datingProfiles'
import { WaitingWithText } from './WaitingWithText'

/**
 * How long the notice stays, in milliseconds.
 */
const SHOWN_MS = 500

// Back to the form where it is open beneath, with all that was typed.
const openForm = () => router.dismissTo('/dating/profile-setup')

/** Leads members to their own profile as others see it. */
export function ProfilePreviewScreen() {
  const me = useApp(state => state.currentUser?.id)
  const { data: profile, isError, refetch } = useOwnDatingProfile()
  // A boolean, so that a refetch bringing a new profile object does not restart the timer.
  const hasProfile = Boolean(profile)

  useEffect(() => {
    if (!me || !hasProfile) return
    // `replace` takes this screen out of the history; otherwise going back from the profile would
    // land here and lead forward again. The cleanup stops the timer if the screen is left sooner.
    const timer = setTimeout(
      () => router.replace({ pathname: '/dating/user-profile', params: { userId: me } }),
      SHOWN_MS,
    )
    return () => clearTimeout(timer)
  }, [me, hasProfile])

  return (
    <Screen title="Profile Preview">
      {profile ? (
        <>
          <Notice icon="eye-outline" title="This is how others see your profile" />
          <WaitingWithText text="Loading your profile preview..." />
        </>
      ) : profile === null ? (
        <EmptyState
          icon="eye-outline"
          title="No Profile Yet"
          text="Create your dating profile to see how it looks to others"
          action={<Button title="Create Profile" onPress={openForm} />}
        />
      ) : isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <WaitingWithText text="Loading your profile..." />
      )}
    </Screen>
  )
}
