/*
 * Drives followAuthLink with a mocked Supabase auth, whose session sits in mockAuth and is shared
 * by the mocks and the tests. Each link is put down as the pending one first, because that is
 * where followAuthLink looks before it asks for the launch link. The work runs on by itself, so
 * the tests wait for the route, the dialog or the error it ends in.
 */
import { waitFor } from '@testing-library/react-native'
import { hasPendingPasswordRecovery } from '#/lib/authSupport'
import { answerDialog, firstDialog } from '#/lib/dialogs'
import { clearPendingAuthUrl, isCallbackProcessing, setPendingAuthUrl } from './authCallbackState'
import { getAuthLinkError } from './authLinkState'
import { followAuthLink } from './followAuthLink'

const mockAuth = {
  session: null as { user: { id: string } } | null,
  setSession: jest.fn(),
  exchangeCodeForSession: jest.fn(),
}
// Jest lifts this call above the imports, so each method reaches for mockAuth only when it is
// called, by which time the constant exists.
jest.mock('#/lib/supabase', () => ({
  supabase: {
    auth: {
      getSession: async () => ({ data: { session: mockAuth.session } }),
      setSession: (tokens: unknown) => mockAuth.setSession(tokens),
      exchangeCodeForSession: (code: string) => mockAuth.exchangeCodeForSession(code),
    },
  },
}))

/**
 * memberOf reads the middle part alone, so the first and last are mere filler.
 */
const tokenOf = (id: string) => `h.${btoa(JSON.stringify({ sub: id }))}.s`
const linkOf = (id: string, rest = '') =>
  `tethervow://auth-callback#access_token=${tokenOf(id)}&refresh_token=r${rest}`

let close = () => {}
function follow(url: string) {
  setPendingAuthUrl(url)
  const moveTo = jest.fn()
  close = followAuthLink(moveTo)
  return moveTo
}

beforeEach(() => {
  mockAuth.session = null
  // Signing in leaves a session behind, so waitForSession ends at its first look.
  mockAuth.setSession.mockReset().mockImplementation(async () => {
    mockAuth.session = { user: { id: 'ada' } }
    return { error: null }
  })
  mockAuth.exchangeCodeForSession.mockReset().mockResolvedValue({ error: null })
})
afterEach(() => {
  close()
  clearPendingAuthUrl()
})

test('a link becomes a session once, and leads on each time', async () => {
  const moveTo = follow(linkOf('ada'))
  await waitFor(() => expect(moveTo).toHaveBeenCalledWith('/verify-email'))
  expect(isCallbackProcessing()).toBe(false)
  // moveOn cleared the pending link, so it is set again; now it counts as processed and setSession
  // is left alone.
  const again = follow(linkOf('ada'))
  await waitFor(() => expect(again).toHaveBeenCalledWith('/verify-email'))
  expect(mockAuth.setSession).toHaveBeenCalledTimes(1)
})

test.each([
  ['tokens of another account', linkOf('eve', '&type=recovery')],
  ['a code, which says nothing of its account', 'tethervow://auth-callback?code=c&type=recovery'],
])('%s: whoever is signed in is asked first, and may stay', async (_name, url) => {
  mockAuth.session = { user: { id: 'ada' } }
  const moveTo = follow(url)
  await waitFor(() => expect(firstDialog()?.title).toBe('Switch account?'))
  const dialog = firstDialog()
  if (dialog) answerDialog(dialog, dialog.buttons?.[0], '')
  await waitFor(() => expect(moveTo).toHaveBeenCalledWith('/'))
  expect(mockAuth.setSession).not.toHaveBeenCalled()
  expect(mockAuth.exchangeCodeForSession).not.toHaveBeenCalled()
  expect(hasPendingPasswordRecovery()).toBe(false)
})

test('a recovery link that does not work leaves nobody in a recovery', async () => {
  mockAuth.exchangeCodeForSession.mockResolvedValue({ error: new Error('Code used') })
  const moveTo = follow('tethervow://auth-callback?code=old&type=recovery')
  await waitFor(() => expect(getAuthLinkError()).toBe('Code used'))
  expect(mockAuth.exchangeCodeForSession).toHaveBeenCalledWith('old')
  // The recovery was marked before the exchange, so false here shows that the failure took it
  // back.
  expect([hasPendingPasswordRecovery(), isCallbackProcessing()]).toEqual([false, false])
  expect(moveTo).not.toHaveBeenCalled()
})
