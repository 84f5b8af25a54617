/*
 * Holds the labels and looks of the severities and saves an edited warning template through the
 * app store.
 */
import { carryOut, orThrow } from '#/features/admin/staffAction'
import { alert } from '#/lib/dialogs'
import type { WarningTemplate } from '#/state/moderation/moderation'
import { useApp } from '#/state/store'
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'

/** "High Risk". */
export const riskLabel = (severity: string) => `${severity.charAt(0).toUpperCase()}${severity.slice(1)} Risk`

const looks = new Map<string, { icon: IconName; tone: ToneName }>([
  ['high', { icon: 'warning-outline', tone: 'danger' }],
  ['medium', { icon: 'alert-circle-outline', tone: 'warning' }],
  ['low', { icon: 'information-circle-outline', tone: 'primary' }],
])
/**
 * Takes any string, so a severity without an entry, say "critical", gets the neutral document icon
 * instead of undefined, which callers could not read an icon or tone from.
 */
export const riskLook = (severity: string) =>
  looks.get(severity) ?? ({ icon: 'document-text-outline', tone: 'neutral' } as const)

/**
 * What the edit sheet can change. The strings are never null here: the sheet turns a missing text
 * into ''.
 */
export interface TemplateTexts {
  titleTemplate: string
  messageTemplate: string
  inChatWarningTemplate: string
  description: string
  active: boolean
}

export async function saveTemplate({ id }: WarningTemplate, texts: TemplateTexts, close: () => void) {
  const { titleTemplate, messageTemplate, inChatWarningTemplate } = texts
  // Spaces alone count as empty. The description is not checked, as it is optional. On refusal
  // close is not called and the typed texts are kept.
  if (![titleTemplate, messageTemplate, inChatWarningTemplate].every(text => text.trim())) {
    return alert('Error', 'All template fields are required')
  }
  await carryOut(() => orThrow(useApp.getState().updateWarningTemplate(id, texts)), {
    done: 'Warning template updated successfully',
    close,
    failed: () => 'Failed to update warning template',
  })
}
