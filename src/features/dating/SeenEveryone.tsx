/*
 * Fills the place of the cards when there are none left to show. It offers two ways on: the
 * filters screen, or a reset of the passed profiles followed by a new deal.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { dealCards } from './deck'
import { clearPassedProfiles } from './discovery'

/** Nobody is left who fits the member's filters. */
export function SeenEveryone() {
  const [isClearing, setClearing] = useState(false)
  const seePassed = async () => {
    setClearing(true)
    try {
      // The deal waits for the reset to finish. If the reset fails, no cards are dealt and the
      // alert gives the reason.
      await clearPassedProfiles()
      await dealCards()
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to reset passed profiles'))
    }
    // Reached after a failure too, since the catch does not throw again; the button can then be
    // pressed once more.
    setClearing(false)
  }
  return (
    <EmptyState
      icon="sparkles"
      title="You're All Caught Up!"
      text="You've seen everyone in your area. Check back later for new people, adjust your preferences, or see passed profiles again!"
      action={
        <View style={{ gap: space.m, alignSelf: 'stretch' }}>
          <Button title="Adjust Filters" onPress={() => router.push('/dating/filters')} />
          <Button title="See Passed Profiles" variant="tinted" loading={isClearing} onPress={seePassed} />
        </View>
      }
    />
  )
}
