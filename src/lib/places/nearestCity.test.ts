/*
 * Tests both directions of the offline city lookup against the bundled list: from a position to a
 * city, and from a written address to a point.
 */
import { cityIn } from './cityIn'
import { nearestCity } from './nearestCity'

// Fiji lies on both sides of the date line, so longitudes must be compared the short way round.
test.each([
  ['in a suburb of a large city', 40.65, -73.95, 'New York City', 'United States'],
  ['in a town of its own', -20.15, 28.58, 'Bulawayo', 'Zimbabwe'],
  ['across the date line', -16.8, -179.97, 'Labasa', 'Fiji'],
])('%s', (_where, latitude, longitude, name, country) => {
  expect(nearestCity(latitude, longitude)).toEqual({ name, country })
})

test('far from every city there is none', () => {
  expect(nearestCity(-48, -123)).toBeNull()
})

// Digits, accents and case don't matter for a match; "Spain" confines the search to that country's
// Córdoba.
test.each([
  ['Pier 4, 20457 hamburg', { latitude: 53.55, longitude: 9.99 }],
  ['São Paulo', { latitude: -23.55, longitude: -46.64 }],
  ['Café Luna, Córdoba, Spain', { latitude: 37.89, longitude: -4.77 }],
  ['Where we first met', null],
])('"%s" is looked up', (address, point) => {
  expect(cityIn(address)).toEqual(point)
})
