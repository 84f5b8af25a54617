import { switchChange, toNotificationSettings } from './memberSettings'

jest.mock('#/lib/userSettings', () => ({}))

const defaults = {
  soundEnabled: true,
  relationshipUpdates: true,
  cheatingAlerts: true,
  verificationAttempts: true,
  anniversaryReminders: true,
  marketingPromotions: false,
}

test.each([
  ['nothing', {}, {}],
  [
    'the names of older versions',
    { relationshipRequests: false, verificationUpdates: 'false', partnerActivity: true },
    { relationshipUpdates: false, verificationAttempts: false, marketingPromotions: true },
  ],
  [
    'an older name beside the present one',
    { relationshipRequests: false, relationshipUpdates: true },
    { relationshipUpdates: true },
  ],
  [
    'texts and numbers',
    { soundEnabled: 'yes', cheatingAlerts: 0, anniversaryReminders: null, marketingPromotions: 'TRUE' },
    { soundEnabled: false, cheatingAlerts: false, marketingPromotions: true },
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
