/*
 * Lets a member write a post and attach photos and videos to it. Text and media are held here
 * until the post is made, while `usePosting` runs `publish` and reports whether it is busy and how
 * far it has come. Nothing is uploaded when a file is picked: uploading happens only on posting,
 * and the post is created after it. `ComposerScreen` supplies the frame and the button that starts
 * it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ComposerScreen } from '#/features/publishing/ComposerScreen'
import { usePosting } from '#/features/publishing/usePosting'
import type { Media } from '#/lib/media'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { Attachments } from './Attachments'
import { mediaTypeOf, pickAttachments, uploadAttachments } from './attachment'

/**
 * Characters, enforced by the field and shown in its hint, as in "12/1000". Spaces at the ends
 * count here, though they are trimmed on posting.
 */
const LONGEST_TEXT = 1000
/**
 * Shared by the add tile and the attachments, so that they line up in one grid.
 */
const TILE = 104

/** Text with any number of photos and videos. */
export function CreatePostScreen() {
  const createPost = useApp(state => state.createPost)
  const [text, setText] = useState('')
  const [media, setMedia] = useState<Media[]>([])
  // Blank text alone is not enough, but media without text is.
  const isReady = text.trim() !== '' || media.length > 0

  const pickMedia = async () => {
    const picked = await pickAttachments()
    // Adds to the list as it is when picking ends, not as it was when the picker opened, so
    // changes in between are kept. Files picked twice stay twice.
    setMedia(before => [...before, ...picked])
  }

  // The arguments are evaluated first, so `createPost` is called only after the upload has
  // finished. If the upload fails, no post is made. The type is worked out from the picked media,
  // not from the uploaded result.
  const publish = async (onProgress: (share: number) => void) =>
    createPost(text.trim(), await uploadAttachments(media, onProgress), mediaTypeOf(media))
  const { isPosting, progress, post } = usePosting(publish, {
    done: 'Post created successfully!',
    failed: 'Failed to create post. Please try again.',
    log: 'Failed to create post:',
  })

  return (
    <ComposerScreen
      title="Create Post"
      heading="Share something"
      line="Post to your feed"
      action="Post"
      isReady={isReady}
      isPosting={isPosting}
      progress={progress}
      onPost={post}
    >
      <Field
        label="Your post"
        hideLabel
        placeholder="What's on your mind?"
        lines={5}
        autoFocus
        maxLength={LONGEST_TEXT}
        value={text}
        onChangeText={setText}
        hint={`${text.length}/${LONGEST_TEXT}`}
      />
      <View style={styles.head}>
        <Text variant="heading" style={styles.grow}>
          Media
        </Text>
        {media.length > 0 && (
          <Button
            title="Clear"
            icon="trash-outline"
            size="small"
            variant="plain"
            tone="danger"
            onPress={() => setMedia([])}
          />
        )}
      </View>
      <Attachments attachments={media} size={TILE} onChange={setMedia}>
        <AddTile onPress={pickMedia} />
      </Attachments>
    </ComposerScreen>
  )
}

/**
 * Passed to `Attachments` as its child, so it stays first in the grid however many tiles follow.
 */
function AddTile({ onPress }: { onPress: () => void }) {
  const tile = useTileStyles()
  const { tones } = useTheme()
  return (
    <Touchable onPress={onPress} style={tile.add} activeStyle={tile.active}>
      <Icon name="add" size={28} color={tones.primary.text} />
      <Text variant="label" color="on-primary">
        Add
      </Text>
      <Text variant="caption" color="secondary">
        Photos/Videos
      </Text>
    </Touchable>
  )
}

/**
 * The border's colours come from the theme, so these styles cannot be in the static sheet below.
 */
const useTileStyles = themedStyles(({ tones }) => ({
  add: {
    width: TILE,
    height: TILE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.m,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: tones.control,
  },
  active: { borderColor: tones.primary.text },
}))

/**
 * The row keeps at least 44 points, with or without the Clear button that appears beside the
 * heading.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 44 },
  grow: { flex: 1 },
})
