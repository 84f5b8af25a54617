/*
 * A form for the text and attachments of a post that already exists. It keeps no state: each
 * change goes through `change` into the draft held by usePostEdit and comes back as `edit`, so the
 * form can unmount without losing what was written.
 */
import { StyleSheet, View } from 'react-native'
import { REVIEWED_AGAIN } from '#/features/publishing/ReviewState'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Attachments } from './Attachments'
import type { PostEdit, PostEditing } from './usePostEdit'

interface Props {
  /**
   * The same draft as `editing.edit`, passed separately because the parent has already ruled out
   * null; nothing here has to check for it.
   */
  edit: PostEdit
  editing: PostEditing
}

/** Stands in the post's place while its author changes it. */
export function PostEditor({ edit, editing }: Props) {
  // `isSaving` disables the attachments, the media button and Cancel and shows Save as loading, so
  // the draft can't be thrown away halfway through an upload.
  const { isSaving, change, cancel, handlePickMedia, handleSaveEdit } = editing
  return (
    <View style={styles.editor}>
      <Field
        label="Your post"
        hideLabel
        placeholder="Edit your post..."
        lines={4}
        hint={REVIEWED_AGAIN}
        autoFocus
        value={edit.text}
        onChangeText={text => change({ text })}
      />
      <Attachments
        attachments={edit.media}
        size={80}
        disabled={isSaving}
        onChange={media => change({ media })}
      />
      <Button
        title="Add/Change Media"
        icon="images-outline"
        variant="tinted"
        size="small"
        disabled={isSaving}
        onPress={handlePickMedia}
      />
      <View style={styles.buttons}>
        <Button
          title="Cancel"
          variant="plain"
          tone="neutral"
          size="small"
          disabled={isSaving}
          onPress={cancel}
        />
        <Button title="Save" size="small" loading={isSaving} onPress={handleSaveEdit} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  editor: { gap: space.m, paddingHorizontal: space.l },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: space.s },
})
