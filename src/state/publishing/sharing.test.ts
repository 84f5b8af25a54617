/*
 * Checks what `share` hands to the system's sheet, what it answers, and how it falls back to the
 * clipboard and then to a dialog. Sheet, clipboard, dialogs and settings are mocked, so each test
 * of `share` decides how the sheet ends and reads the outcome from the recorded calls. The last
 * table tries `isShareRefusedError` by itself.
 */
import { setStringAsync } from 'expo-clipboard'
import { Platform, Share } from 'react-native'
import { alert } from '#/lib/dialogs'
import { isShareRefusedError, share } from './sharing'

jest.mock('expo-clipboard', () => ({ setStringAsync: jest.fn(async () => true) }))
jest.mock('#/lib/dialogs', () => ({ alert: jest.fn() }))
jest.mock('#/lib/settings', () => ({
  settings: { downloadUrl: 'https://get.example.com', webUrl: 'https://example.com' },
}))
jest.mock('@react-native-async-storage/async-storage', () => ({}))

/**
 * Written out instead of built with the link helpers, so a change in the form of the links fails
 * here.
 */
const links = { app: 'tethervow://post/1', web: 'https://example.com/post/1' }
const post = { kind: 'post', id: '1', text: '', author: 'Ana' } as const

const sheet = jest.spyOn(Share, 'share')
// This clears recorded calls, but not the results set with `mockResolvedValue` or
// `mockRejectedValue`. Those last into later tests, so a test that shares has to set its own.
beforeEach(() => {
  jest.clearAllMocks()
  jest.spyOn(console, 'error').mockImplementation(() => {})
})

// 120 characters are cut to 100. The dots follow even a text as short as `Hi`, but not the
// sentence used for an empty one.
test.each([
  ['Hi', 'Hi...'],
  ['x'.repeat(120), `${'x'.repeat(100)}...`],
  ['', 'View this post in Tethervow'],
])('the shared text begins with the post', async (text, opening) => {
  sheet.mockResolvedValue({ action: 'sharedAction' })
  expect(await share({ ...post, text })).toBe(true)
  expect(sheet).toHaveBeenCalledWith({
    title: 'Post by Ana',
    url: links.app,
    message: `${opening}\n\nOpen in app: ${links.app}\nOr in browser: ${links.web}\nDownload Tethervow: https://get.example.com`,
  })
})

test('a browser hands over the web address', async () => {
  const platform = jest.replaceProperty(Platform, 'OS', 'web')
  // `share` only looks whether this function exists; the mocked sheet is what gets called.
  Object.assign(globalThis, { navigator: { share: () => {} } })
  sheet.mockResolvedValue({ action: 'sharedAction' })
  await share(post)
  // Put back before the expectation, so that a failing one doesn't leave later tests in a browser.
  platform.restore()
  Object.assign(globalThis, { navigator: undefined })
  expect(sheet).toHaveBeenCalledWith(expect.objectContaining({ url: links.web }))
})

test('a dismissed sheet is nothing to report', async () => {
  sheet.mockResolvedValue({ action: 'dismissedAction' })
  expect(await share(post)).toBe(false)
  // The browser's way to report a dismissal: a rejection instead of an action.
  sheet.mockRejectedValue(Object.assign(new Error('Share canceled'), { name: 'AbortError' }))
  expect(await share(post)).toBe(false)
  expect(alert).not.toHaveBeenCalled()
  expect(setStringAsync).not.toHaveBeenCalled()
})

test('links are copied when the sheet fails, and the member told when that fails too', async () => {
  sheet.mockRejectedValue(new Error('Permission denied'))
  await share(post)
  expect(setStringAsync).toHaveBeenCalledWith(
    `View this post\n\nOpen in app: ${links.app}\nOr in browser: ${links.web}`,
  )
  expect(alert).toHaveBeenLastCalledWith(
    'Link copied',
    'Share was not available. Post link copied to clipboard.',
  )

  // The sheet still rejects with "Permission denied", but the refusal is told only now that
  // copying fails as well.
  jest.mocked(setStringAsync).mockRejectedValue(new Error('No clipboard'))
  await share(post)
  expect(alert).toHaveBeenLastCalledWith('Share unavailable', expect.stringContaining('denied the share'))
  sheet.mockRejectedValue(new Error('Broken'))
  await share(post)
  expect(alert).toHaveBeenLastCalledWith('Share Error', 'Unable to share post. Please try again.')
})

test.each([
  [undefined, false],
  [Object.assign(new Error(''), { name: 'NotAllowedError' }), true],
  [new Error('Permission denied by user'), true],
  ["Failed to execute 'share' on 'Navigator'", true],
  [new Error('Network request failed'), false],
])('%p is a refusal: %s', (error, refused) => {
  expect(isShareRefusedError(error)).toBe(refused)
})
