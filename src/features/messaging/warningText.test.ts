/*
 * Checks how a staff template is filled in, and the built-in sentence that replaces a missing one.
 */
import { warningText } from './warningText'

/**
 * `$&` has a special meaning in the replacement strings of `String.replace`; here it must come out
 * unchanged.
 */
const warning = { severity: 'high' as const, triggerWords: ['$& you', 'secret'] }

test.each([
  ['{severity}: {trigger_words}, {trigger_words}', 'high: $& you, secret, {trigger_words}'],
  [null, 'This message contains potentially inappropriate content. Trigger words detected: $& you, secret'],
])('the template %j reads "%s"', (in_chat_warning_template, text) => {
  // Stands first in the list, so a choice by position instead of severity would fail.
  const other = { severity: 'low', in_chat_warning_template: 'Other' }
  expect(warningText(warning, [other, { severity: 'high', in_chat_warning_template }])).toBe(text)
})
