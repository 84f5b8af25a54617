/*
 * Lets a member edit whom they are shown, and stores it as part of their own dating profile. The
 * outer screen loads the profile and mounts Filters once there is an answer, because the fields
 * take their starting values from it a single time. From then on the edits live in local state,
 * and nothing is stored until Apply sends them together. City and position are tied to each other:
 * finding a position can fill in the city, and typing a city drops the position.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { wholeNumber } from '#/lib/numbers'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { ErrorState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { createOrUpdateDatingProfile, getOwnDatingProfile, type OwnDatingProfile } from './datingProfiles'
import { lookingFor } from './profileOptions'
import { useLocate } from './useLocate'
import { WaitingWithText } from './WaitingWithText'

/** Whom the member wants to be shown. */
export function DatingFiltersScreen() {
  // A query of its own for editing. The endless staleTime keeps it from being refetched by itself
  // while the member is typing, and the gcTime of 0 drops the result when the screen closes, so
  // the next visit reads the profile anew.
  const {
    data: stored,
    isError,
    refetch,
  } = useQuery({
    queryKey: ['dating filters to edit'],
    queryFn: getOwnDatingProfile,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  // Null is an answer too: the member has no profile yet and gets the default values. Hence the
  // comparison with undefined, which a plain truth test would mix up with null.
  return (
    <Screen title="Filters">
      {stored !== undefined ? (
        <Filters stored={stored} />
      ) : isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <WaitingWithText text="Loading your preferences..." />
      )}
    </Screen>
  )
}

type Point = Pick<OwnDatingProfile, 'location_latitude' | 'location_longitude'>
/**
 * Stands for no position. Both halves are null together, and applying it overwrites a stored
 * position.
 */
const nowhere: Point = { location_latitude: null, location_longitude: null }

function Filters({ stored }: { stored: OwnDatingProfile | null }) {
  // Numbers are kept as text while they are edited, so a field can be empty for a moment. The ||
  // lets a stored 0 fall back as well as null: 0 becomes "18" here, where ?? would show "0".
  const [minAge, setMinAge] = useState(String(stored?.age_range_min || 18))
  const [maxAge, setMaxAge] = useState(String(stored?.age_range_max || 99))
  const [distance, setDistance] = useState(String(stored?.max_distance_km || 50))
  const [city, setCity] = useState(stored?.location_city ?? '')
  const [country, setCountry] = useState(stored?.location_country ?? '')
  // Starts out as the whole stored profile, seen as its two coordinates. That is why apply names
  // both fields one by one; spreading point there would send the rest of the profile along.
  const [point, setPoint] = useState<Point>(stored ?? nowhere)
  const [wanted, setWanted] = useState(stored?.looking_for ?? 'everyone')
  const [isApplying, setApplying] = useState(false)
  const { isLocating, locate } = useLocate({
    title: 'Permission Denied',
    message: 'Location permission is required',
  })

  // Without a position nothing changes. A position without a city is still kept, and the text
  // fields are left alone.
  const locateMe = async () => {
    const place = await locate()
    if (!place) return
    setPoint({ location_latitude: place.latitude, location_longitude: place.longitude })
    if (!place.city) return
    // Set directly and not through typeCity, which would drop the position that was just found.
    setCity(place.city.name)
    setCountry(place.city.country)
  }
  // A point belongs to the city that it was found with.
  const typeCity = (text: string) => {
    // Even one changed letter drops the position, since the text may now name another place.
    // Typing a country leaves it in place.
    setCity(text)
    setPoint(nowhere)
  }
  // Goes through typeCity so that the position is dropped with the text. The profile itself
  // changes when the filters are applied.
  const clearLocation = () => {
    typeCity('')
    setCountry('')
  }

  // Sends the filters in one call. If it fails, the screen stays open with what was entered.
  const apply = async () => {
    setApplying(true)
    try {
      // City and country are trimmed, and what is empty after that is sent as null: "  " clears
      // the stored city. The coordinates go along even when they are null, which is how a dropped
      // position gets removed.
      await createOrUpdateDatingProfile({
        age_range_min: wholeNumber(minAge),
        age_range_max: wholeNumber(maxAge),
        max_distance_km: wholeNumber(distance),
        location_city: city.trim() || null,
        location_country: country.trim() || null,
        location_latitude: point.location_latitude,
        location_longitude: point.location_longitude,
        looking_for: wanted,
      })
      alert('Success', 'Filters applied successfully!', [{ text: 'OK', onPress: goBack }])
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to apply filters'))
    }
    // Reached after a failure as well, because the catch above ends in an alert and doesn't throw.
    setApplying(false)
  }

  // The note under the distance compares the latitude with null and not for truth, because 0 is a
  // real latitude on the equator.
  return (
    <>
      <Card title="Location">
        <Button
          title="Use Current Location"
          variant="tinted"
          icon="location-outline"
          loading={isLocating}
          onPress={locateMe}
        />
        <Field
          label="City (Optional)"
          placeholder="Enter city name"
          maxLength={200}
          hint="Others see this city on your profile too."
          value={city}
          onChangeText={typeCity}
        />
        <Field
          label="Country (Optional)"
          placeholder="Enter country name"
          maxLength={200}
          value={country}
          onChangeText={setCountry}
        />
        {city !== '' && (
          <Button title="Clear Location" variant="plain" size="small" onPress={clearLocation} />
        )}
      </Card>
      <Card title="Distance">
        <Field
          label="Maximum Distance (km)"
          inputMode="numeric"
          maxLength={5}
          placeholder="50"
          hint="Show people within this distance"
          value={distance}
          onChangeText={setDistance}
        />
        <Text variant="small" color="secondary">
          {point.location_latitude === null
            ? 'This needs your position: press "Use Current Location".'
            : 'Distances are rough, so that nobody learns where others live.'}
        </Text>
      </Card>
      <Card title="Show Me">
        <Segmented label="Show me" options={lookingFor} value={wanted} onChange={setWanted} />
        <Text variant="small" color="secondary">
          Who you want to see in discovery
        </Text>
      </Card>
      <Card title="Age Range">
        <View style={styles.ages}>
          <Field
            label="Min Age"
            inputMode="numeric"
            maxLength={3}
            placeholder="18"
            value={minAge}
            onChangeText={setMinAge}
            style={styles.fill}
          />
          <Field
            label="Max Age"
            inputMode="numeric"
            maxLength={3}
            placeholder="99"
            value={maxAge}
            onChangeText={setMaxAge}
            style={styles.fill}
          />
        </View>
      </Card>
      <Button title="Apply Filters" loading={isApplying} onPress={apply} />
    </>
  )
}

/**
 * The two age fields share the row in equal halves.
 */
const styles = StyleSheet.create({
  ages: { flexDirection: 'row', gap: space.m },
  fill: { flex: 1 },
})
