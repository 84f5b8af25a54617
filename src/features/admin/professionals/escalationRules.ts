/*
 * Holds the shape of an escalation rule and its way to and from the database. The query returns
 * raw rows, an edition's mapRule turns them into EscalationRule objects for the editor, and
 * saveRule turns a draft back into current columns. The two editions share the common fields and
 * differ in how they fill gaps.
 */
import { useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import { asSentence, inTitleCase } from '#/lib/text'

/**
 * These strings are what gets stored; an edition's label only makes their titles.
 */
export const triggerTypes = ['timeout', 'user_request', 'ai_detection', 'manual'] as const
export const strategies = ['sequential', 'broadcast', 'round_robin'] as const

export interface EscalationRule {
  id: string
  name: string
  description: string
  /** Null for every role. */
  roleId: string | null
  triggerType: string | null
  /** Null where the card shows none. */
  timeoutSeconds: number | null
  maxEscalationAttempts: number
  escalationStrategy: string | null
  fallbackRules: Record<string, unknown>
  requireUserConfirmation: boolean
  isActive: boolean
  priority: number
}

/**
 * Used for a new rule, by the full edition's reading, by the form when the value is null, and
 * again on saving.
 */
export const DEFAULT_TIMEOUT = 300

/** Where the two editors of the same rules differ. */
export interface Edition {
  mapRule(row: Row<'escalation_rules'>): EscalationRule
  /** Of a choice: "User request". */
  label(value: string): string
  /**
   * Also moves the confirmation switch in the form and changes the placeholder of the description.
   */
  hasFallbackRules: boolean
  showsStrategy: boolean
}

/**
 * Fields that both editions read alike. The ?? keeps a stored false or 0 and replaces only null.
 */
const common = (row: Row<'escalation_rules'>) => ({
  id: row.id,
  description: row.description ?? '',
  roleId: row.role_id,
  fallbackRules: (row.fallback_rules ?? {}) as Record<string, unknown>,
  requireUserConfirmation: row.require_user_confirmation ?? true,
  priority: row.priority ?? 0,
})

/** Reads older rules too, and has every field. */
export const fullEdition: Edition = {
  // Current columns win, then older ones, then defaults. With || an empty text or a 0 also counts
  // as missing, while ?? keeps an older enabled of false. So a row with only max_attempts 5 and
  // enabled false gives 5 attempts and an inactive rule, with a timeout of 300.
  mapRule: row => ({
    ...common(row),
    name: row.name || row.rule_name || '',
    triggerType: row.trigger_type || row.rule_type || 'timeout',
    timeoutSeconds: row.timeout_seconds || DEFAULT_TIMEOUT,
    maxEscalationAttempts: row.max_escalation_attempts || row.max_attempts || 3,
    escalationStrategy: row.escalation_strategy || 'sequential',
    isActive: row.is_active ?? row.enabled ?? true,
  }),
  label: asSentence,
  hasFallbackRules: true,
  showsStrategy: false,
}

/** Shows rules as they are stored. */
export const plainEdition: Edition = {
  // Ignores the older columns: a row with only rule_name and max_attempts 5 gets an empty name and
  // 3 attempts. A missing or zero timeout becomes null here, not 300.
  mapRule: row => ({
    ...common(row),
    name: row.name ?? '',
    triggerType: row.trigger_type,
    timeoutSeconds: row.timeout_seconds || null,
    maxEscalationAttempts: row.max_escalation_attempts || 3,
    escalationStrategy: row.escalation_strategy,
    isActive: row.is_active ?? true,
  }),
  label: inTitleCase,
  hasFallbackRules: false,
  showsStrategy: true,
}

export const newRule: Omit<EscalationRule, 'id'> = {
  name: '',
  description: '',
  roleId: null,
  triggerType: 'timeout',
  timeoutSeconds: DEFAULT_TIMEOUT,
  maxEscalationAttempts: 3,
  escalationStrategy: 'sequential',
  fallbackRules: {},
  requireUserConfirmation: true,
  isActive: true,
  priority: 0,
}

export const useEscalationRules = () =>
  useQuery({
    queryKey: ['staff', 'escalation_rules'],
    // Lower priorities come first, rows without one come last, and equal priorities put the newest
    // first.
    queryFn: async () => {
      const { data } = await supabase
        .from('escalation_rules')
        .select()
        .order('priority', { nullsFirst: false })
        .order('created_at', { ascending: false })
        .throwOnError()
      return data
    },
    staleTime: 0,
  })

/**
 * Writes current columns only, so saving a rule read from older columns copies its values into the
 * new ones. The timeout is kept for the 'timeout' trigger alone: with 'manual' a drafted 300 is
 * stored as null, and with 'timeout' a 0 is stored as 300.
 */
export function saveRule(id: string | undefined, rule: Omit<EscalationRule, 'id'>) {
  const row = {
    name: rule.name.trim(),
    description: rule.description.trim() || null,
    role_id: rule.roleId,
    trigger_type: rule.triggerType,
    timeout_seconds: rule.triggerType === 'timeout' ? rule.timeoutSeconds || DEFAULT_TIMEOUT : null,
    max_escalation_attempts: rule.maxEscalationAttempts,
    escalation_strategy: rule.escalationStrategy,
    fallback_rules: rule.fallbackRules as never,
    require_user_confirmation: rule.requireUserConfirmation,
    is_active: rule.isActive,
    priority: rule.priority,
    updated_at: new Date().toISOString(),
  }
  // With an id the row is updated, without one a row is added. An update that matches nothing is
  // no error to Supabase, so select('id') asks for the changed row back as evidence.
  return id
    ? changedRow(supabase.from('escalation_rules').update(row).eq('id', id).select('id'))
    : storeOnce('escalation_rules', row)
}

/**
 * Returns the deleted id for the same reason as the update in saveRule.
 */
export const deleteRule = (id: string) =>
  changedRow(supabase.from('escalation_rules').delete().eq('id', id).select('id'))
