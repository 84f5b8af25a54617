/*
 * Renders AccountMenu for several roles and checks the exact titles and order of its rows. The
 * store, the router, the professional check and the route check are all mocked, so each case sets
 * just the role, the professional answer and the routes that exist.
 */
import { render, screen } from '@testing-library/react-native'
import { useIsProfessional } from '#/state/professionals/useIsProfessional'
import type { User } from '#/state/records'
import { AccountMenu } from './AccountMenu'

jest.mock('#/state/store', () => ({ useApp: jest.fn() }))
jest.mock('#/state/professionals/useIsProfessional', () => ({ useIsProfessional: jest.fn() }))
/**
 * Jest lifts jest.mock above the imports and lets a factory refer to outer variables whose names
 * start with "mock". The inner arrow reads this one at call time, after it has been set.
 */
const mockPaths = jest.fn()
jest.mock('#/ui/useRouteExists', () => ({ useRouteExists: () => (path: string) => mockPaths(path) }))
jest.mock('expo-router', () => ({ router: {} }))

const everybody = ['Settings', 'My Ads', 'Privacy', 'Log Out']
const clients = ['My Bookings', 'Become a Professional']
const professionals = ['Session Requests', 'My Bookings', 'My Reviews', 'Professional Availability']

test.each([
  ['a member', 'user', false, () => true, [...clients, ...everybody]],
  ['a moderator', 'moderator', undefined, () => true, [...clients, ...everybody]],
  ['an admin', 'admin', false, () => true, ['Manage Advertisements', ...clients, ...everybody]],
  ['a professional', 'user', true, () => true, [...professionals, ...everybody]],
  ['a product in the making', 'super_admin', false, (path: string) => path === '/ads', ['My Ads', 'Log Out']],
])('the menu of %s', (_who, role, isProfessional, exists, titles) => {
  jest.mocked(useIsProfessional).mockReturnValue(isProfessional)
  mockPaths.mockImplementation(exists)
  render(<AccountMenu me={{ role } as User} />)
  // The length check catches surplus rows, the loop wrong order. A pattern matches part of the
  // text, so a badge in the row does no harm.
  const entries = screen.getAllByRole('button')
  expect(entries).toHaveLength(titles.length)
  for (const [index, title] of titles.entries()) expect(entries[index]).toHaveTextContent(new RegExp(title))
})
