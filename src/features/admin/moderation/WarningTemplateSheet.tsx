/*
 * Edits the texts of one warning template and shows below them how they read with example values.
 * The texts are copied into local state when the sheet opens, and each keystroke updates that copy
 * and so the preview. Nothing reaches the store before saveTemplate is called with the copy, so
 * closing the sheet drops the changes.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { filledIn } from '#/state/moderation/filledIn'
import type { WarningTemplate } from '#/state/moderation/moderation'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { Notice } from '#/ui/Notice'
import { SwitchRow } from '#/ui/SwitchRow'
import { riskLabel, saveTemplate, type TemplateTexts } from './warningTemplates'

/**
 * The braces are literal text here, as this is a plain string and not a template literal.
 */
const HINT = 'Use {trigger_words} and {severity} as variables'
const EXAMPLE = 'I love you'

interface Props {
  template: WarningTemplate
  onClose: () => void
}

/** Where one template is worded, with what members will read below. */
export function WarningTemplateSheet({ template, onClose }: Props) {
  // The template is read only when the sheet mounts; a list reloaded meanwhile does not overwrite
  // what is being typed. Missing texts become '' because the fields and the preview work on
  // strings.
  const [texts, setTexts] = useState<TemplateTexts>({
    titleTemplate: template.titleTemplate,
    messageTemplate: template.messageTemplate,
    inChatWarningTemplate: template.inChatWarningTemplate ?? '',
    description: template.description ?? '',
    active: template.active,
  })
  // Ties a text field to its key in texts, to be spread into a Field. active is excluded because
  // it is a boolean and has a switch instead.
  const field = (key: Exclude<keyof TemplateTexts, 'active'>) => ({
    value: texts[key],
    // Spreads the other texts first so that they survive; the computed key then replaces just the
    // one that was typed in.
    onChangeText: (text: string) => setTexts({ ...texts, [key]: text }),
  })
  const preview = (text: string) => filledIn(text, EXAMPLE, template.severity)

  return (
    <FormSheet
      title={`Edit ${riskLabel(template.severity)} Template`}
      button="Save Changes"
      buttonIcon="save-outline"
      onClose={onClose}
      onSave={() => saveTemplate(template, texts, onClose)}
    >
      <Field
        {...field('titleTemplate')}
        label="Notification Title Template *"
        hint={HINT}
        placeholder="Enter title template"
        lines={2}
        maxLength={500}
      />
      <Field
        {...field('messageTemplate')}
        label="Notification Message Template *"
        hint={HINT}
        placeholder="Enter message template"
        lines={4}
        maxLength={2000}
      />
      <Field
        {...field('inChatWarningTemplate')}
        label="In-Chat Warning Template *"
        hint={`This is shown in the chat. ${HINT}`}
        placeholder="Enter in-chat warning template"
        lines={3}
        maxLength={2000}
      />
      <Field
        {...field('description')}
        label="Description (Optional)"
        placeholder="Enter description"
        lines={2}
        maxLength={2000}
      />
      <SwitchRow
        title="Active"
        subtitle="Inactive templates will use default fallback messages"
        value={texts.active}
        onValueChange={active => setTexts({ ...texts, active })}
      />
      <Notice title="Preview (with example trigger words)" icon="eye-outline">
        <Fact inline label="Title:" value={preview(texts.titleTemplate)} />
        <Fact inline label="Message:" value={preview(texts.messageTemplate)} />
        <Fact inline label="In-Chat:" value={preview(texts.inChatWarningTemplate)} />
      </Notice>
    </FormSheet>
  )
}
