import cities from './cities.json'

const plain = (name: string) => name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim()

/**
 * The city that an address names between its commas, as "Pier 4, 20457 Hamburg, Germany" does: the largest of that name,
 * in the country that is named too.
 */
export function cityIn(address: string) {
  const parts = address.split(',').map(part => plain(part.replace(/\d+/g, '')))
  const countries = Object.entries(cities)
  const named = countries.filter(([country]) => parts.includes(plain(country)))
  let largest = { inhabitants: 0, latitude: 0, longitude: 0 }
  for (const [, list] of named.length ? named : countries) {
    for (const entry of list.split(';')) {
      const [name = '', north, east, thousands] = entry.split('|')
      if (Number(thousands) > largest.inhabitants && parts.includes(plain(name))) {
        largest = {
          inhabitants: Number(thousands),
          latitude: Number(north) / 100,
          longitude: Number(east) / 100,
        }
      }
    }
  }
  const { inhabitants, ...point } = largest
  return inhabitants ? point : null
}
