/*
 * Checks how the two editions read a row that has only the older columns, and how each words a
 * choice.
 */
import type { Row } from '#/lib/database.types'
import { fullEdition, plainEdition } from './escalationRules'

// Importing the module would otherwise load the real client; mapRule and label never touch it.
jest.mock('#/lib/supabase', () => ({}))

test('an older rule has its values in one editor, and only what the main columns hold in the other', () => {
  const older = {
    id: '1',
    rule_name: 'Old',
    rule_type: 'manual',
    max_attempts: 5,
    enabled: false,
    priority: null,
  }
  // The cast is needed because the object lacks most current columns.
  const rule = older as unknown as Row<'escalation_rules'>
  expect(fullEdition.mapRule(rule)).toMatchObject({
    name: 'Old',
    triggerType: 'manual',
    timeoutSeconds: 300,
    maxEscalationAttempts: 5,
    isActive: false,
    priority: 0,
  })
  expect(plainEdition.mapRule(rule)).toMatchObject({ name: '', maxEscalationAttempts: 3, isActive: true })
  expect([fullEdition, plainEdition].map(({ label }) => label('ai_detection'))).toEqual([
    'Ai detection',
    'Ai Detection',
  ])
})
