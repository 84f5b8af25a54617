/*
 * Tests how stored switches are read and what is written when one changes, without a backend or a
 * query.
 */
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
    'texts and numbers',
    { soundEnabled: 'yes', cheatingAlerts: 0, anniversaryReminders: null, marketingPromotions: 'FALSE' },
    { soundEnabled: false, cheatingAlerts: false, marketingPromotions: false },
  ],
])('the switches where %s is stored', (_what, stored, differences) => {
  expect(toNotificationSettings(stored)).toEqual({ ...defaults, ...differences })
})

test('a changed switch leaves stored ones to other devices, and completes the rest', () => {
  const stored = { cheatingAlerts: false }
  const change = switchChange(stored, 'soundEnabled', false)
  expect(change).not.toHaveProperty('cheatingAlerts')
  // The change is laid over what is stored and sent through JSON, where an undefined value would
  // vanish and leave its switch missing.
  expect(JSON.parse(JSON.stringify({ ...stored, ...change }))).toEqual({
    ...defaults,
    cheatingAlerts: false,
    soundEnabled: false,
  })
})
