/*
 * A text field for the city that can also be filled in from where the member is. Typing reports to
 * the parent and stores nothing here. The button finds the place, puts the city's name in the
 * field and then saves city, country and coordinates to the dating profile.
 */
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'
import { createOrUpdateDatingProfile } from './datingProfiles'
import { useLocate } from './useLocate'

interface Props {
  value: string
  onChange: (city: string) => void
}

/** The member's city. The button stores it with the position that it was found from. */
export function CityField({ value, onChange }: Props) {
  // isLocating disables the button, so a second search can't be started while one is running.
  const { isLocating, locate } = useLocate({
    title: 'Permission needed',
    message: 'Please grant location permissions',
  })

  const fillIn = async () => {
    const place = await locate()
    // Without a place, or with one that has no city, the field and the profile stay as they are.
    if (!place?.city) return
    const { city, latitude, longitude } = place
    // Comes before the request, so the city shows at once and stays in the field even if storing
    // it fails.
    onChange(city.name)
    try {
      // All four go in one request, so the stored coordinates belong to the stored city.
      await createOrUpdateDatingProfile({
        location_city: city.name,
        location_country: city.country,
        location_latitude: latitude,
        location_longitude: longitude,
      })
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to get location'))
    }
  }

  return (
    <Field
      label="City"
      hideLabel
      placeholder="City"
      maxLength={200}
      value={value}
      onChangeText={onChange}
      hint="Others see your city, never where exactly you are."
      trailing={
        <IconButton
          icon={isLocating ? 'ellipsis-horizontal' : 'location-outline'}
          label="Use my location"
          disabled={isLocating}
          onPress={fillIn}
        />
      }
    />
  )
}
