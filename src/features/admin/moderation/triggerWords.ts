/*
 * Holds the choices for trigger words and the actions that add, change, switch and delete them
 * through the app store. The store is read with getState at the moment of the action, since these
 * are plain functions where hooks cannot be used.
 */
import { carryOut, orThrow } from '#/features/admin/staffAction'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import type { Severity, TriggerWord, WordCategory } from '#/state/moderation/moderation'
import { useApp } from '#/state/store'
import type { ToneName } from '#/ui/theme'

export const severities = ['low', 'medium', 'high'] as const
export const severityTones: Record<Severity, ToneName> = { low: 'primary', medium: 'warning', high: 'danger' }

/**
 * The order here is the order of the cards and of the picker. The picker shows value, the cards
 * show title and icon.
 */
export const categories: { value: WordCategory; title: string; icon: string }[] = [
  { value: 'romantic', title: 'Romantic', icon: '💕' },
  { value: 'intimate', title: 'Intimate', icon: '💋' },
  { value: 'suspicious', title: 'Suspicious', icon: '⚠️' },
  { value: 'meetup', title: 'Meetup', icon: '📍' },
  { value: 'secret', title: 'Secret', icon: '🔒' },
  { value: 'general', title: 'General', icon: '📝' },
]

/** A word as it is typed; a new one has no id yet. */
export type WordDraft = Pick<TriggerWord, 'wordPhrase' | 'severity' | 'category' | 'active'> & { id?: string }

/**
 * Shared by all new drafts, so it must not be mutated; the sheet changes a word by spreading it
 * into a new object.
 */
export const emptyWord: WordDraft = { wordPhrase: '', severity: 'low', category: 'general', active: true }

export async function saveWord({ id, ...word }: WordDraft, close: () => void) {
  // Trimmed only for this check, so that a phrase of nothing but spaces is refused. close is not
  // called, which leaves the sheet open for correction.
  if (!word.wordPhrase.trim()) return alert('Error', 'Please enter a word or phrase')
  const { addTriggerWord, updateTriggerWord } = useApp.getState()
  await carryOut(
    () =>
      orThrow(
        id ? updateTriggerWord(id, word) : addTriggerWord(word.wordPhrase, word.severity, word.category),
      ),
    {
      done: `Trigger word ${id ? 'updated' : 'added'} successfully`,
      close,
      failed: () => `Failed to ${id ? 'update' : 'add'} trigger word`,
    },
  )
}

export async function handleToggleActive({ id, active }: TriggerWord) {
  const changed = await useApp.getState().updateTriggerWord(id, { active: !active })
  // A falsy result is how the store reports failure here. The lists are reloaded in either case,
  // so the screen shows what is stored.
  if (!changed) alert('Error', 'Failed to update trigger word')
  await reloadStaffLists()
}

export async function handleDelete({ id, wordPhrase }: TriggerWord) {
  const isSure = await confirm({
    title: 'Delete Trigger Word',
    message: `Are you sure you want to delete "${wordPhrase}"?`,
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  await carryOut(() => orThrow(useApp.getState().deleteTriggerWord(id)), {
    done: 'Trigger word deleted successfully',
    failed: () => 'Failed to delete trigger word',
  })
}
