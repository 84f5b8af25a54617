import { router } from 'expo-router'
import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'

/** How the backend calls an account without a name of its own, as after somebody else had signed up with its address. */
const NAMELESS = 'New Member'

/** Of the texts that the member agrees to. */
const VERSION = '1.0.0'

export function useOnboardingUserId() {
  const { user, authLoading } = useAuth()
  const memberId = useApp(state => state.currentUser?.id)
  return { userId: memberId ?? user?.id ?? null, isSessionReady: !authLoading }
}

/** The member's answers, and storing them. The gate then leads on to the app. */
export function useOnboarding() {
  const { userId, isSessionReady } = useOnboardingUserId()
  const { updateUser } = useAuth()
  const [location, setLocation] = useState('')
  const [consent, setConsent] = useState(false)
  const [saving, setSaving] = useState(false)

  const handleComplete = async () => {
    if (!consent) return alert('Consent Required', 'Please provide your consent to continue.')
    if (!isSessionReady) return alert('Please wait', 'Session is loading. Try again in a moment.')
    if (!userId) return alert('Error', 'Please log in to continue.')

    setSaving(true)
    const { error } = await supabase.from('user_onboarding_data').upsert(
      {
        user_id: userId,
        has_completed_onboarding: true,
        onboarding_version: VERSION,
        ai_explanation_viewed: true,
        consent_given: true,
        location_provided: location.trim() || null,
      },
      { onConflict: 'user_id' },
    )
    setSaving(false)
    if (error) {
      console.error('Error saving onboarding data:', error.message)
      return alert('Error', 'Failed to save onboarding data. Please try again.')
    }
    updateUser({ completedOnboarding: true })
    if (useApp.getState().currentUser?.fullName === NAMELESS) {
      alert(
        'What Is Your Name?',
        'Your partner and others find you by it. Please enter it in the settings.',
        [{ text: 'Later' }, { text: 'Enter Name', onPress: () => router.push('/settings') }],
      )
    }
  }

  return { location, setLocation, consent, setConsent, saving, handleComplete }
}
