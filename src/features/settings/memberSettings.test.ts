import { switchChange, toNotificationSettings } from './memberSettings'

jest.mock('#/lib/userSettings', () => ({}))

const defaults = {
  soundEnabled: true,
  relationshipUpdates: true,
  cheatingAlerts: true,
  verificationAttempts: true,
  anniversaryReminders: true,
  marketingPromotions: true,
}

test.each([
  ['nothing', {}, {}],
  [
    'the names of older versions',
    { relationshipRequests: false, verificationUpdates: 'false', partnerActivity: false },
    { relationshipUpdates: false, verificationAttempts: false, marketingPromotions: false },
  ],
  [
    'an older name beside the present one',
    { relationshipRequests: false, relationshipUpdates: true },
    { relationshipUpdates: true },
  ],
  [
    'texts and numbers',
    { soundEnabled: 'yes', cheatingAlerts: 0, anniversaryReminders: null, marketingPromotions: 'FALSE' },
    { soundEnabled: false, cheatingAlerts: false, marketingPromotions: false },
  ],
])('the switches where %s is stored', (_what, stored, differences) => {
  expect(toNotificationSettings(stored)).toEqual({ ...defaults, ...differences })
})

test('a changed switch leaves stored ones to other devices, and completes and renames the rest', () => {
  const stored = { cheatingAlerts: false, relationshipRequests: false }
  const change = switchChange(stored, 'soundEnabled', false)
  expect(change).not.toHaveProperty('cheatingAlerts')
  expect(JSON.parse(JSON.stringify({ ...stored, ...change }))).toEqual({
    ...defaults,
    cheatingAlerts: false,
    relationshipUpdates: false,
    soundEnabled: false,
  })
})
