import { getCurrentPositionAsync, LocationAccuracy, requestForegroundPermissionsAsync } from 'expo-location'
import { type City, nearestCity } from './nearestCity'

export interface Place {
  latitude: number
  longitude: number
  /** Null far from every city. */
  city: City | null
}

/** Where the member is now; null when they refuse to tell. Fails when the device doesn't know. */
export async function currentPlace(): Promise<Place | null> {
  const { granted } = await requestForegroundPermissionsAsync()
  if (!granted) return null
  const { coords } = await getCurrentPositionAsync({ accuracy: LocationAccuracy.Balanced })
  const { latitude, longitude } = coords
  return { latitude, longitude, city: nearestCity(latitude, longitude) }
}
