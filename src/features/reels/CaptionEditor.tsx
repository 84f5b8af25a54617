/*
 * Edits a reel's caption in place, while the draft itself stays with the parent. Each keystroke
 * goes up as a new edit and comes back as the field's value. Saving sends the draft to the store,
 * and only success or cancelling ends the edit, so a failed save loses no text.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { REVIEWED_AGAIN } from '#/features/publishing/ReviewState'
import { alert } from '#/lib/dialogs'
import { alertFailure } from '#/state/alertFailure'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { useTheme } from '#/ui/theme'

export interface CaptionEdit {
  reelId: string
  text: string
}

interface Props {
  edit: CaptionEdit
  /**
   * Null means that editing is over, whether cancelled or saved; the parent should then take the
   * editor away.
   */
  onChange: (edit: CaptionEdit | null) => void
}

/** Stands in the caption's place while its author changes it. */
export function CaptionEditor({ edit, onChange }: Props) {
  const { tones } = useTheme()
  const editReel = useApp(state => state.editReel)
  const [isSaving, setSaving] = useState(false)

  const handleSaveEdit = async () => {
    setSaving(true)
    const saved = await editReel(edit.reelId, edit.text)
    // Reset before the outcome is looked at, so the button stops loading after a refused save too
    // and can be pressed again.
    setSaving(false)
    if (!saved) return alertFailure('Failed to update reel')
    // A refused save has returned by now, so the draft is dropped only once it is stored.
    onChange(null)
    alert('Success', 'Reel updated successfully')
  }

  return (
    <View style={[styles.editor, { backgroundColor: tones.surface }]}>
      <Field
        label="Caption"
        hideLabel
        placeholder="Edit caption..."
        lines={2}
        hint={REVIEWED_AGAIN}
        autoFocus
        value={edit.text}
        onChangeText={text => onChange({ ...edit, text })}
      />
      <View style={styles.buttons}>
        <IconButton icon="close" label="Cancel editing" onPress={() => onChange(null)} />
        <Button title="Save" size="small" loading={isSaving} onPress={handleSaveEdit} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  editor: { gap: space.s, padding: space.m, borderRadius: radius.l },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: space.s },
})
