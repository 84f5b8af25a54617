/*
 * Checks placeFor against a table: who somebody is and which path they are on, and the route they
 * must go to, or null where they may stay. Each row gives only the part of the situation that
 * matters to it; the rest comes from settled defaults. The members differ only in flags that
 * placeFor asks about, so a row shows which flag decides.
 */
import type { DeepLink } from '#/lib/links'
import type { AuthUser } from '#/state/session/session'
import { HOME, placeFor, type Situation } from './place'

const member: AuthUser = {
  id: 'ada',
  email: 'ada@example.com',
  fullName: 'Ada',
  phoneNumber: '',
  emailVerified: true,
  acceptedLegalDocs: true,
  completedOnboarding: true,
  isPasswordRecovery: false,
}
/**
 * Both flags are off, yet /feed leads to /verify-email: the address is asked about before the
 * welcome.
 */
const unconfirmed = { ...member, emailVerified: false, completedOnboarding: false }
const unfinished = { ...member, completedOnboarding: false }

type Case = [who: string, path: string, place: string | null, situation: Partial<Situation>]

const visitor = { user: null }
/**
 * The same flags, not yet to be believed: from /auth this member goes home, and on /verify-email
 * they stay.
 */
const unread = { user: unconfirmed, profileHydrated: false }
const link: DeepLink = { type: 'post', params: {}, rawUrl: '', postId: 'abc' }
/**
 * linkedRoute makes /status-item/abc of it, which isShared turns down, so a visitor ends at /
 * instead.
 */
const storyLink: DeepLink = { type: 'story', params: {}, rawUrl: '', storyId: 'abc' }

// The first three values fill the title. Of two similar paths, /post/abc is open to a visitor
// while /post/create is not, because isShared leaves out create.
test.each<Case>([
  ['a visitor', '/', null, visitor],
  ['a visitor', '/auth', null, visitor],
  ['a visitor', '/legal/terms', null, visitor],
  ['a visitor with a shared post', '/post/abc', null, visitor],
  ['a visitor who would write one', '/post/create', '/', visitor],
  ['a visitor, also after signing out', '/messages/7', '/', visitor],
  ['a member whose session was ended', '/messages/7', '/auth?mode=signin', { ...visitor, wasEnded: true }],
  ['a visitor with a referral link', '/referral/XYZ', '/', visitor],
  ['a visitor with a link to a post elsewhere', '/share/post/abc', '/post/abc', { ...visitor, link }],
  ['a visitor with a link to a story', '/status-item/abc', '/', { ...visitor, link: storyLink }],
  ['a visitor with a recovery link', '/', '/reset-password', { ...visitor, isRecovering: true }],

  ['a member', '/', HOME, { user: member }],
  ['a member', '/auth', HOME, { user: member }],
  ['a member with a referral link', '/referral/XYZ', HOME, { user: member }],
  ['a member who reloads', '/messages/7', null, { user: member }],
  ['a member in a tab', '/feed', null, { user: member }],
  ['a member past the confirmation', '/verify-email', HOME, { user: member }],
  ['a member past the welcome', '/onboarding', HOME, { user: member }],

  ['a member whose flags are unread', '/auth', HOME, unread],
  ['a member whose flags are unread', '/onboarding', null, unread],
  ['a member whose flags are unread', '/verify-email', null, unread],

  ['an unconfirmed member', '/feed', '/verify-email', { user: unconfirmed }],
  ['an unconfirmed member', '/verify-email', null, { user: unconfirmed }],
  ['an unconfirmed member', '/legal/terms', null, { user: unconfirmed }],
  ['a new member', '/verify-email', '/onboarding', { user: unfinished }],
  ['a new member', '/onboarding', null, { user: unfinished }],

  [
    'an unconfirmed member in recovery',
    '/verify-email',
    '/reset-password',
    { user: { ...unconfirmed, isPasswordRecovery: true } },
  ],
  ['a member in recovery', '/reset-password', null, { user: member, isRecovering: true }],
  ['anybody with an account link at work', '/auth-callback', null, { user: member, isRecovering: true }],
])('%s on %s belongs on %s', (_who, path, place, situation) => {
  // Spread first, so that a row's own values win over these.
  const settled = { user: null, profileHydrated: true, isRecovering: false }
  expect(placeFor({ ...settled, ...situation, path })).toBe(place)
})
