/*
 * Shows one picture in a viewer, with a button beneath it that saves the picture. The `saving`
 * flag spans the whole save: it changes the button's title and disables it, so a second press
 * can't start another save meanwhile.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { savePicture, saveTitle } from '#/lib/gallery'
import { Button } from '#/ui/Button'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { useInsets } from '#/ui/useInsets'
import { Viewer } from '#/ui/Viewer'

interface Props {
  uri: string
  onClose: () => void
}

/** A picture from the chat in full, to look at and to keep. */
export function PictureViewer({ uri, onClose }: Props) {
  // The bottom inset is added to the footer's own padding, which keeps the button above whatever
  // the system draws there.
  const insets = useInsets()
  const [saving, setSaving] = useState(false)

  // Relies on `savePicture` to report its own failures: nothing is caught here, and `saving` is
  // cleared only once the call resolves.
  const save = async () => {
    setSaving(true)
    await savePicture(uri)
    setSaving(false)
  }

  return (
    <Viewer label="Picture" onClose={onClose}>
      <Photo uri={uri} label="Picture" contentFit="contain" style={styles.picture} />
      <View style={[styles.footer, { paddingBottom: insets.bottom + space.l }]}>
        <Button
          title={saving ? 'Saving...' : saveTitle}
          variant="glass"
          icon="download-outline"
          disabled={saving}
          onPress={save}
        />
      </View>
    </Viewer>
  )
}

const styles = StyleSheet.create({
  picture: { flex: 1, backgroundColor: 'transparent' },
  footer: { alignItems: 'center', paddingTop: space.m },
})
