/*
 * Lets staff write a new legal document or change an existing one in a sheet. The fields share a
 * single draft, which starts as the given document or as an empty one, and each edit merges into
 * it and marks it as changed. Saving checks the required fields, stores the draft and closes the
 * sheet; a failure leaves the sheet open with the draft intact. Closing in another way asks first
 * if anything was changed.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { FormSheet } from '#/features/admin/FormSheet'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { isDuplicate } from '#/lib/isDuplicate'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { PickSeveral } from '#/ui/Pick'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { displayLocations, locationLabel } from './displayLocations'
import { type Draft, saveDocument } from './legalDocuments'

/**
 * A new document starts active and not required, so saving it without touching the switches
 * publishes it.
 */
const emptyDraft: Draft = {
  title: '',
  slug: '',
  content: '',
  version: '1.0.0',
  isActive: true,
  isRequired: false,
  displayLocation: [],
}

/**
 * The presence of a document decides between editing and creating, in the wording as well as in
 * the save.
 */
interface Props {
  /** None for a new one. */
  document?: LegalDocument | undefined
  /**
   * Called after a successful save and after a confirmed or unneeded discard.
   */
  onClose: () => void
}

/** Writes a legal document. What members accepted stays valid until the version changes. */
export function LegalDocumentEditor({ document, onClose }: Props) {
  const { tones } = useTheme()
  // Read at the first render only, so a document that is fetched again meanwhile does not
  // overwrite what was typed. An existing one brings more fields than a Draft has; saveDocument
  // picks its columns by name, so these are not sent.
  const [draft, setDraft] = useState<Draft>(document ?? emptyDraft)
  // Set by the first edit and not taken back, even if the old text is typed in again.
  const [isChanged, setIsChanged] = useState(false)

  // Merges into the latest draft and not the rendered one, so two edits before a render are both
  // kept.
  const change = (fields: Partial<Draft>) => {
    setDraft(before => ({ ...before, ...fields }))
    setIsChanged(true)
  }

  const handleSave = async () => {
    // An empty string counts as missing. The switches and places have no check, as each of their
    // values is allowed.
    if (!draft.title || !draft.slug || !draft.version || !draft.content) {
      return alert('Error', 'Please fill in all required fields')
    }
    try {
      // Without a document the id is undefined, and saveDocument then inserts instead of updating.
      await saveDocument(document?.id, draft)
      // Calls onClose and not close, since a saved draft needs no question about discarding.
      onClose()
      alert('Success', document ? 'Document updated successfully' : 'Document created successfully')
    } catch (error) {
      console.error('Failed to save document:', (error as Error).message)
      // A taken slug gets words of its own because staff can solve it themselves by choosing
      // another.
      alert(
        'Error',
        isDuplicate(error)
          ? 'Another active document has this slug. Please choose a different one.'
          : reasonOf(error, 'Failed to save document'),
      )
    }
  }

  // A tap beside the sheet is quickly done, a legal text is not.
  const close = async () => {
    // An untouched draft closes at once; the question is asked just when there is something to
    // lose.
    const mayClose =
      !isChanged || (await confirm({ title: 'Discard changes?', yes: 'Discard', destructive: true }))
    if (mayClose) onClose()
  }

  // The slug is tidied while it is typed: letters become lower case and each run of white space
  // becomes one hyphen, so "Terms of  Service" is kept as "terms-of-service". The other text
  // fields are stored as typed.
  return (
    <FormSheet
      title={document ? 'Edit Document' : 'Create New Document'}
      button="Save Document"
      buttonIcon="save-outline"
      icon={<Icon name="document-text-outline" size={24} color={tones.primary.text} />}
      onClose={close}
      onSave={handleSave}
    >
      <Text color="secondary">{document ? 'Update document details' : 'Add a new legal document'}</Text>

      <Text variant="heading">Basic Information</Text>
      <Field
        label="Title *"
        placeholder="e.g., Terms of Service"
        value={draft.title}
        onChangeText={title => change({ title })}
      />
      <Field
        label="Slug * (URL-friendly)"
        placeholder="e.g., terms-of-service"
        autoCapitalize="none"
        autoCorrect={false}
        value={draft.slug}
        onChangeText={slug => change({ slug: slug.toLowerCase().replace(/\s+/g, '-') })}
      />
      <Field
        label="Version *"
        placeholder="e.g., 1.0.0"
        value={draft.version}
        onChangeText={version => change({ version })}
      />

      <Text variant="heading">Content</Text>
      <Field
        label="Content * (HTML/Markdown supported)"
        placeholder="Enter document content..."
        hint="Supports HTML tags and Markdown formatting"
        lines={12}
        value={draft.content}
        onChangeText={content => change({ content })}
      />

      <Text variant="heading">Settings</Text>
      <SwitchRow
        title="Active"
        subtitle="Document will be visible to users"
        value={draft.isActive}
        onValueChange={isActive => change({ isActive })}
      />
      <SwitchRow
        title="Required"
        subtitle="Users must accept this document"
        value={draft.isRequired}
        onValueChange={isRequired => change({ isRequired })}
      />

      <View style={{ gap: space.xs }}>
        <Text variant="heading">Display Locations</Text>
        <Text variant="small" color="secondary">
          Select where this document should appear in the app
        </Text>
      </View>
      <PickSeveral
        options={displayLocations.map(value => ({ value, title: locationLabel(value) }))}
        values={draft.displayLocation}
        onChange={displayLocation => change({ displayLocation })}
      />
    </FormSheet>
  )
}
