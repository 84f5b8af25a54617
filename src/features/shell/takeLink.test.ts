import { getAndClearPendingPasswordRecovery } from '#/lib/authSupport'
import { getAndClearPendingDeepLink } from '#/lib/links'
import { getAndClearPendingAuthUrl } from './authCallbackState'
import { takeLink } from './useLinkIntake'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
jest.mock('#/lib/settings', () => ({ settings: { webUrl: 'https://web.test' } }))

const nothing = { route: null, isRecovery: false, authUrl: false, deepLink: undefined }

test.each([
  // A token of the product's own goes straight to its screen, whatever else the link says.
  ['reset-password?token=a%2Fb', { route: '/reset-password?token=a%2Fb', isRecovery: true }],
  ['verify-email?token=abc', { route: '/verify-email?token=abc' }],
  ['verify-email?token=abc&type=recovery', { route: '/verify-email?token=abc', isRecovery: true }],
  // The backend's links wait for the screen that turns them into a session.
  [
    'auth-callback#access_token=x&type=recovery',
    { route: '/auth-callback', isRecovery: true, authUrl: true },
  ],
  ['auth-callback?code=x', { route: '/auth-callback', authUrl: true }],
  // Everything else leaves people where they are.
  ['post/7', { deepLink: 'post' }],
  ['referral?ref=XYZ', { deepLink: 'referral' }],
  ['somewhere', {}],
])('%s', (link, outcome) => {
  const url = `tethervow://${link}`
  const route = takeLink(url)
  expect({
    route,
    isRecovery: getAndClearPendingPasswordRecovery(),
    authUrl: getAndClearPendingAuthUrl() === url,
    deepLink: getAndClearPendingDeepLink()?.type,
  }).toEqual({ ...nothing, ...outcome })
})
