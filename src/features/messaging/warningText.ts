import { filledIn } from '#/state/moderation/filledIn'
import type { MessageWarning } from '#/state/records'

interface Template {
  severity: string
  in_chat_warning_template: string | null
}

/** What a warning says above its message: in the words of staff, where they have written any. */
export function warningText(
  { severity, triggerWords }: Pick<MessageWarning, 'severity' | 'triggerWords'>,
  templates: readonly Template[] = [],
) {
  const words = triggerWords.join(', ')
  const template = templates.find(one => one.severity === severity)?.in_chat_warning_template
  if (!template)
    return `This message contains potentially inappropriate content. Trigger words detected: ${words}`
  return filledIn(template, words, severity)
}
