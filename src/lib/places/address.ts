import { geocodeAsync, reverseGeocodeAsync } from 'expo-location'
import { withTimeout } from '#/lib/timing'
import { cityIn } from './cityIn'
import { nearestCity } from './nearestCity'

export interface Point {
  latitude: number
  longitude: number
}

/** A phone asks its own service for addresses, which can take long or be missing. Browsers have none. */
const LOOK_UP_MS = 5000

/** Street, city and region where there is a service that knows them; elsewhere the city and its country. */
export async function addressAt(point: Point): Promise<string | null> {
  const [address] = await withTimeout(reverseGeocodeAsync(point), LOOK_UP_MS, 'Naming the place').catch(
    () => [],
  )
  const street = [address?.street, address?.streetNumber].filter(Boolean).join(' ')
  const found = [street, address?.city, address?.region].filter(Boolean).join(', ')
  if (found) return found
  const city = nearestCity(point.latitude, point.longitude)
  return city && `${city.name}, ${city.country}`
}

/** Where an address lies: to the house where there is a service that knows it, else its city. Null when unknown. */
export async function pointOf(address: string): Promise<Point | null> {
  const [found] = await withTimeout(geocodeAsync(address), LOOK_UP_MS, 'Looking up the place').catch(() => [])
  return found ? { latitude: found.latitude, longitude: found.longitude } : cityIn(address)
}
