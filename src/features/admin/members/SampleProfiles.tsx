/*
 * Lets staff add the sample members or delete them in bulk, and shows how many there are now. Both
 * buttons take the same path: ask for confirmation, mark the card busy, call the backend, then
 * give the outcome to `tell`, which shows it and reloads the staff lists. The backend calls report
 * failure in their result instead of throwing, so the steps after them run either way.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { asFigures, reloadStaffLists } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import {
  createSampleUsers,
  deleteSampleUsers,
  getSampleUsersCount,
  SAMPLE_USERS,
  type SampleResult,
} from './sampleUsers'

/**
 * Counted in characters: details of 500 are shown whole, while 501 are cut to the first 500 with
 * three dots after them.
 */
const LONGEST_DETAILS = 500

/**
 * The number is read from the list itself, so this text follows when people are added to it or
 * taken out.
 */
const WHAT_IS_MADE = `This will create ${SAMPLE_USERS.length} sample users with COMPLETE dating profiles for testing.

Each profile includes:
• Headlines, values, mood
• Lifestyle info (kids, work, smoke, drink)
• Interests, prompts, intention tags
• Local flavor and weekend style
• Location data (Kwekwe, Harare, Bulawayo)

Auth users will be created automatically!`

/** Fills dating with made-up members, and takes them away again. */
export function SampleProfiles() {
  const { tones } = useTheme()
  // Until the count is there the title shows "…" and "Delete All" stays disabled, just as it does
  // at 0. The delete prompt can therefore put `count` into its text without a fallback.
  const { data: count } = useQuery({
    queryKey: ['staff', 'users', 'samples'],
    queryFn: getSampleUsersCount,
    ...asFigures,
  })
  // One state serves both buttons: any value disables the two of them, and which value it is
  // decides where the spinner shows. Adding and deleting thus can't overlap from this card.
  const [busy, setBusy] = useState<'adding' | 'deleting'>()

  const handleCreateSampleUsers = async () => {
    const isSure = await confirm({
      title: 'Create Sample Dating Profiles',
      message: WHAT_IS_MADE,
      yes: 'Create',
    })
    if (!isSure) return
    // Set after the question, so that cancelling leaves the buttons usable.
    setBusy('adding')
    const result = await createSampleUsers()
    // `results` is missing when the request itself failed, which counts here as no single
    // failures. A run can also partly fail, and then the members concerned are logged one by one.
    const failed = result.results?.filter(({ status }) => status === 'error') ?? []
    if (failed.length) console.error('Sample users creation errors:', failed)
    await tell(result, 'Failed to create sample users')
    // Comes after `tell`, which waits for the lists to reload, so the buttons stay disabled until
    // then.
    setBusy(undefined)
  }

  const handleDeleteSampleUsers = async () => {
    const isSure = await confirm({
      title: 'Delete All Sample Dating Profiles',
      message: `This will permanently delete ${count} sample dating profiles and ALL their data (profiles, matches, likes, photos, etc.).\n\nThis action cannot be undone!`,
      yes: 'Delete All',
      destructive: true,
    })
    if (!isSure) return
    setBusy('deleting')
    const result = await deleteSampleUsers()
    // Their ads are gone, with the pictures.
    void useApp.getState().loadAds()
    await tell(result, 'Failed to delete sample users')
    setBusy(undefined)
  }

  return (
    <Card
      title={`Sample Dating Profiles (${count ?? '…'})`}
      action={<Icon name="people-outline" color={tones.primary.text} />}
    >
      {Boolean(count) && (
        <Text variant="small" color="secondary">
          Sample dating profiles with complete profile data for testing. They can be bulk deleted.
        </Text>
      )}
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <Button
          title="Add All"
          variant="tinted"
          size="small"
          icon="add"
          loading={busy === 'adding'}
          disabled={Boolean(busy)}
          onPress={handleCreateSampleUsers}
          style={{ flex: 1 }}
        />
        <Button
          title="Delete All"
          variant="tinted"
          tone="danger"
          size="small"
          icon="trash-outline"
          loading={busy === 'deleting'}
          disabled={Boolean(busy) || !count}
          onPress={handleDeleteSampleUsers}
          style={{ flex: 1 }}
        />
      </View>
    </Card>
  )
}

/**
 * `otherwise` is the text for a failed result without a message; a success shows its message as it
 * came.
 */
async function tell({ success, message, errorDetails: details }: SampleResult, otherwise: string) {
  if (success) alert('Success', message)
  else {
    const shown =
      details && details.length > LONGEST_DETAILS ? `${details.slice(0, LONGEST_DETAILS)}...` : details
    // With `||` an empty message falls back too. Details go below it under "Errors:", and without
    // details that heading is left out.
    alert('Error', (message || otherwise) + (shown ? `\n\nErrors:\n${shown}` : ''))
  }
  // After a failure too: some may have been added.
  await reloadStaffLists()
}
