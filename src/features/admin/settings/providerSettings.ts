/*
 * Reads and writes the provider settings in the table app_settings and keeps one cached copy of
 * them. Reading turns the rows into a record by key. Saving upserts rows and merges what comes
 * back into that copy, so a save needs no second read.
 */
import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/**
 * Being in this list masks a key's input in the providers form and keeps an empty value from being
 * saved there.
 */
export const secrets = ['openai_api_key', 'twilio_auth_token', 'resend_api_key'] as const
const plain = ['twilio_account_sid', 'twilio_from_number', 'resend_from_email', 'resend_from_name'] as const

export type SettingKey = (typeof secrets)[number] | (typeof plain)[number]

interface Stored {
  /** Always empty for a secret: those are only ever written. */
  value: string
  /**
   * The one sign that a secret exists, as its value is empty either way.
   */
  isStored: boolean
}

export type StoredSettings = Partial<Record<SettingKey, Stored>>

const COLUMNS = 'key, value, has_value'
const queryKey = ['provider settings']

/**
 * A key without a row is missing from the result, and a null value becomes ''.
 */
const byKey = (rows: { key: string; value: string | null; has_value: boolean }[]): StoredSettings =>
  Object.fromEntries(rows.map(row => [row.key, { value: row.value ?? '', isStored: row.has_value }]))

/** Read once, so that what is typed doesn't change under one's hands. */
export const useStoredSettings = () =>
  useQuery({
    queryKey,
    queryFn: async () => {
      const keys = [...secrets, ...plain]
      return byKey((await supabase.from('app_settings').select(COLUMNS).in('key', keys).throwOnError()).data)
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  })

/** Stores all of them or none. */
async function store(client: QueryClient, settings: Partial<Record<SettingKey, string>>) {
  const by = { updated_by: useApp.getState().currentUser?.id ?? null, updated_at: new Date().toISOString() }
  const rows = Object.entries(settings).map(([key, value]) => ({ key, value, ...by }))
  const { data } = await supabase.from('app_settings').upsert(rows).select(COLUMNS).throwOnError()
  // Without an earlier read `before` is undefined and stays so: a record of just the saved keys
  // would pass for all the settings.
  client.setQueryData<StoredSettings>(queryKey, before => before && { ...before, ...byKey(data) })
}

export function useStoreSettings() {
  const client = useQueryClient()
  return (settings: Partial<Record<SettingKey, string>>) => store(client, settings)
}
