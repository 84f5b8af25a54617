import cities from './cities.json'

export interface City {
  name: string
  country: string
}

/** Nobody names their home after a city this far away. */
const FARTHEST_KM = 150
const KM_PER_DEGREE = 111

/**
 * The city that somebody here would say they live in, among all with 15,000 inhabitants or more. Answered on the
 * device, so that nobody else learns of the position. A large city reaches farther than the town beside it.
 *
 * `cities.json` lists each country's cities as "name|latitude|longitude|inhabitants", in hundredths of degrees and in
 * thousands. The places are GeoNames' (geonames.org, CC BY 4.0).
 */
export function nearestCity(latitude: number, longitude: number): City | null {
  const shrink = Math.cos((latitude * Math.PI) / 180)
  let nearest: City | null = null
  let least = FARTHEST_KM
  for (const [country, list] of Object.entries(cities)) {
    for (const entry of list.split(';')) {
      const [name = '', north, east, thousands] = entry.split('|')
      const apart = Math.abs(longitude - Number(east) / 100)
      const distance =
        KM_PER_DEGREE * Math.hypot(latitude - Number(north) / 100, Math.min(apart, 360 - apart) * shrink)
      const reach = Math.sqrt(Number(thousands)) / 3
      if (distance < FARTHEST_KM && distance - reach < least) {
        least = distance - reach
        nearest = { name, country }
      }
    }
  }
  return nearest
}
