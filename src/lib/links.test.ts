/*
 * Tests reading, routing and building links against a mocked storage and a fixed web address. The
 * tables treat each link by itself. The pending link, the last handled address and the intended
 * route live in variables of the links module, so in the later tests each step builds on the ones
 * before it.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import * as links from './links'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
jest.mock('./settings', () => ({ settings: { webUrl: 'https://web.test' } }))

// Some rows settle which rule wins. In /reel/1/post/2 the post is looked for first. In the last
// row the fragment's a=3+3 replaces the query's value and keeps its plus, then %zz cannot be
// decoded and ends the fragment, so b stays 2.
test.each([
  ['tethervow://post/abc', { type: 'post', postId: 'abc' }],
  ['TETHERVOW://post/abc', { type: 'post', postId: 'abc' }],
  ['tethervow:/reel/7', { type: 'reel', reelId: '7' }],
  ['exp://10.0.0.2:8081/--/reel/7', { type: 'reel', reelId: '7' }],
  ['https://web.test/share/repost/9', { type: 'post', postId: '9' }],
  ['https://web.test/reel/1/post/2', { type: 'post', postId: '2' }],
  ['tethervow://status-item/7', { type: 'story', storyId: '7' }],
  ['tethervow://referral?ref=XYZ', { type: 'referral', referralCode: 'XYZ', params: { ref: 'XYZ' } }],
  ['https://web.test/referral/AB%20C', { type: 'referral', referralCode: 'AB C' }],
  ['https://web.test/referral/50%', { type: 'referral', referralCode: '50%' }],
  ['tethervow://referral', { type: 'unknown' }],
  ['https://web.test/reset-password?token=t', { type: 'verify-email', params: { token: 't' } }],
  ['https://web.test/#access_token=a&type=recovery', { type: 'auth-callback' }],
  ['tethervow://auth/callback?code=c', { type: 'auth-callback', params: { code: 'c' } }],
  ['https://web.test/x?a=1+1&b=2#a=3+3&c=%zz&b=9', { type: 'unknown', params: { a: '3+3', b: '2' } }],
])('%s', (link, parsed) => {
  // toMatchObject ignores fields that a row leaves out, such as the ref that a referral adds to
  // its params.
  expect(links.parseDeepLink(link)).toMatchObject({ rawUrl: link, ...parsed })
})

// The last two do parse as URLs and are turned away for their protocol; "not a link" already fails
// in the URL constructor.
test.each([['not a link'], [''], [undefined], ['javascript:alert(1)//post/1'], ['mailto:post/1']])(
  '%p is no link of ours',
  link => {
    expect(links.parseDeepLink(link)).toBeNull()
  },
)

// A link with a route of its own is no auth link, even when it names auth-callback. The referral
// with code=1 is one, because isAuthLink looks for that mark in the raw text.
test.each([
  ['https://web.test/reset-password?token=a/b', '/reset-password?token=a%2Fb', false],
  ['https://web.test/verify_email?token=t', '/verify-email?token=t', false],
  ['tethervow://auth-callback?token=t&type=recovery', '/reset-password?token=t', false],
  ['tethervow://auth-callback?code=c', null, true],
  ['https://web.test/referral/x?code=1', null, true],
  ['tethervow://post/1', null, false],
])('%s leads to %s, to the backend: %s', (link, route, isAuthLink) => {
  expect(links.getCustomVerifyOrResetRoute(link)).toBe(route)
  expect(links.isAuthLink(link)).toBe(isAuthLink)
})

test('one link waits, is taken once, and is not taken in again', () => {
  const listener = jest.fn()
  // Subscribed first, so its error would keep the next listener from being called if it were not
  // caught.
  links.subscribePendingDeepLink(() => {
    throw new Error('broken listener')
  })
  const unsubscribe = links.subscribePendingDeepLink(listener)
  // Account links never wait here, so the listener hears only of the post that follows.
  links.setPendingDeepLink('tethervow://auth-callback?code=1')
  links.setPendingDeepLink('tethervow://post/1')
  expect(listener).toHaveBeenCalledTimes(1)
  expect(links.getAndClearPendingDeepLink()?.postId).toBe('1')
  // Taking the link recorded its address as handled, so the same one is ignored while post/2 gets
  // through.
  links.setPendingDeepLink('tethervow://post/1')
  expect(links.getAndClearPendingDeepLink()).toBeNull()
  links.setPendingDeepLink('tethervow://post/2')
  expect(listener).toHaveBeenCalledTimes(2)
  unsubscribe()
  links.setPendingDeepLink('tethervow://post/3')
  expect(listener).toHaveBeenCalledTimes(2)
})

test('the intended route outlives the app, until it is opened', async () => {
  // Written past the module, as if by an earlier run: its variable is still null, so the read
  // falls through to storage.
  await AsyncStorage.setItem('@tethervow/intended_route', '/post/1')
  expect(await links.getIntendedRoute()).toBe('/post/1')
  // Needs no await, since the variable is set before the storage is touched.
  void links.setIntendedRoute('/post/2')
  expect(await links.getIntendedRoute()).toBe('/post/2')
  await links.clearIntendedRoute()
  expect(await links.getIntendedRoute()).toBeNull()
})

test('builds links to share', () => {
  expect(links.buildPostLink('1')).toEqual({ app: 'tethervow://post/1', web: 'https://web.test/post/1' })
  // Without an id both links are empty, rather than leading to a post or reel that has none.
  expect(links.buildReelLink('')).toEqual({ app: '', web: '' })
  expect(links.buildReferralLink('a/b')).toEqual({
    app: 'tethervow://referral?ref=a%2Fb',
    web: 'https://web.test/referral/a%2Fb',
  })
})
