/*
 * Edits the prices and the bidding step that apply to ads without their own. Stored settings are
 * loaded first, and typed text is laid over them field by field until it is saved. Until they are
 * there, the sheet shows loading or an error with a retry, and saving is disabled.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { decimalNumber } from '#/lib/numbers'
import { ErrorState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { type BidSettings, bidSettings, saveSystemSettings, useSystemSettings } from './adReviews'

type Key = keyof BidSettings

/**
 * These four stand together under one heading; competitorStep is drawn apart, with its own
 * explanation.
 */
const defaults: [Key, string][] = [
  ['defaultCpm', 'Default CPM (USD per 1,000 views)'],
  ['defaultCpc', 'Default CPC (USD per click)'],
  ['defaultCpe', 'Default CPE (USD per engagement)'],
  ['defaultMaxMultiplier', 'Default Max Multiplier'],
]

/** What ads cost that have no prices of their own. */
export function AdSettingsSheet({ onClose }: { onClose: () => void }) {
  const settings = useSystemSettings()
  // Holds just the fields somebody touched. An emptied field is '' and not undefined, so it stays
  // empty and the stored number doesn't jump back in.
  const [typed, setTyped] = useState<Partial<Record<Key, string>>>({})
  const stored = settings.data

  const save = async () => {
    if (!stored) return
    // Taken from bidSettings and not from typed, so that untouched settings are sent along too.
    const keys = Object.keys(bidSettings) as Key[]
    // With 0.5 stored and nothing typed, the text read is '0.5'. Where reading gives 0 or no
    // number, the value from bidSettings takes its place.
    const values = keys.map(key => [
      key,
      decimalNumber(typed[key] ?? String(stored[key])) || bidSettings[key],
    ])
    // Closing is left to saveSystemSettings, which is handed onClose.
    await saveSystemSettings(Object.fromEntries(values) as BidSettings, onClose)
  }

  const field = ([key, label]: [Key, string]) => (
    <Field
      key={key}
      label={label}
      keyboardType="decimal-pad"
      placeholder={bidSettings[key].toFixed(2)}
      maxLength={12}
      value={typed[key] ?? String(stored?.[key] ?? '')}
      onChangeText={text => setTyped(before => ({ ...before, [key]: text }))}
    />
  )

  return (
    <FormSheet title="Ad System Settings" button="Save" disabled={!stored} onClose={onClose} onSave={save}>
      {stored ? (
        <>
          <Text variant="strong">Defaults (used if ad has no override)</Text>
          {defaults.map(field)}
          <Text variant="strong">Competition / Bidding</Text>
          {field(['competitorStep', 'Competitor Step (e.g. 0.10 = +10%)'])}
          <Text variant="small" color="secondary">
            Applied per competing paid+approved ad in the same placement+niche group.
          </Text>
        </>
      ) : settings.isError ? (
        <ErrorState title="The settings did not load" onRetry={settings.refetch} />
      ) : (
        <Loading />
      )}
    </FormSheet>
  )
}
