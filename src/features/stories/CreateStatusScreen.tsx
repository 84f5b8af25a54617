/*
 * Leads a member from choosing what to post to posting it, one mode at a time on a single screen.
 * CreateStatusScreen holds the draft, the mode and the state of the upload; the parts below it get
 * the draft or callbacks and report back, so what was chosen outlives a change of mode. Media
 * chosen in the gallery goes to the preview, a text to the editor, and both post through
 * handlePost. The privacy step can be opened from the gallery or the preview and returns to where
 * it was opened.
 */
import { StatusBar } from 'expo-status-bar'
import { useState } from 'react'
import { ScrollView, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { goBack } from '#/ui/goBack'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { useBackButton } from '#/ui/useBackButton'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { audiences } from './audiences'
import { type ChosenMedia, handleSelectMultiple, handleTakePhoto } from './chooseMedia'
import { hasCamera, MediaGallery } from './MediaGallery'
import { MediaPreview } from './MediaPreview'
import { TextEditor } from './TextEditor'
import { type StoryDraft, useStoryDraft } from './useStoryDraft'

type Mode = 'gallery' | 'privacy' | 'text' | 'preview'

/** Where a member makes a story: a text, or a photo or video with what they lay over it. */
export function CreateStatusScreen() {
  const story = useStoryDraft()
  const { draft, change } = story
  const [mode, setMode] = useState<Mode>('gallery')
  const [isPosting, setPosting] = useState(false)
  const [progress, setProgress] = useState(0)
  useScreenTitle('Create story')

  // Leaving the preview drops the photo. Were its address kept, someone who then opened the
  // privacy step from the gallery would come back to a preview of a photo they had given up.
  // Leaving the text editor changes nothing in the draft.
  const toGallery = () => {
    if (mode === 'preview') change({ mediaUri: undefined })
    setMode('gallery')
  }
  // A photo that was chosen can't be found again in a browser's gallery.
  const leavePrivacy = () => setMode(draft.mediaUri ? 'preview' : 'gallery')
  const back = mode === 'privacy' ? leavePrivacy : toGallery
  // The gallery has no earlier step within this screen to go back to, so it hands over no handler.
  useBackButton(mode === 'gallery' ? undefined : back)

  const choose = (uri: string, kind: ChosenMedia['kind']) => {
    story.showMedia(uri, kind)
    setMode('preview')
  }

  const handlePost = async () => {
    // Blank text counts as none: three spaces trim to an empty string. Both checks return before
    // isPosting is set, so a refused post leaves the screen as it was.
    if (draft.contentType === 'text' && !draft.text.trim())
      return alert('Required', 'Please enter some text for your status.')
    if (draft.contentType !== 'text' && !draft.mediaUri) return alert('Required', 'Please select media.')
    setPosting(true)
    // A second try starts from nothing, not from where the failed one stopped.
    setProgress(0)
    const failure = 'Failed to post status. Please try again.'
    try {
      // Posting can fail in two ways: a false result gets the general message, a thrown error gets
      // its reason from reasonOf.
      if (await story.post(setProgress)) goBack()
      else alert('Error', failure)
    } catch (error) {
      console.error('Story not posted:', error)
      alert('Error', reasonOf(error, failure))
    }
    // Reached after success and failure alike, since the catch doesn't throw again.
    setPosting(false)
  }

  // The hooks of this component stand above these early returns, so their order is the same in
  // each mode.
  if (mode === 'privacy') return <Privacy story={story} onBack={back} />
  if (mode === 'gallery') {
    return (
      <Gallery
        onPrivacy={() => setMode('privacy')}
        onText={() => {
          // handlePost decides by the content type whether to ask for words or for media, so it
          // must be set along with the mode.
          change({ contentType: 'text' })
          setMode('text')
        }}
        onChoose={choose}
      />
    )
  }
  // Shared by the editor and the preview. Back is toGallery itself here, as the privacy mode has
  // returned already.
  const making = { story, isPosting, onBack: toGallery, onPost: handlePost }
  return (
    <>
      <StatusBar style="light" />
      {mode === 'text' ? (
        <TextEditor {...making} />
      ) : (
        <MediaPreview {...making} progress={progress} onPrivacy={() => setMode('privacy')} />
      )}
    </>
  )
}

interface GalleryProps {
  onPrivacy: () => void
  onText: () => void
  onChoose: (uri: string, kind: ChosenMedia['kind']) => void
}

/**
 * Hands each source of media the same onChoose; the camera is offered only where hasCamera says
 * so.
 */
function Gallery({ onPrivacy, onText, onChoose }: GalleryProps) {
  const styles = useStyles()
  return (
    <Screen
      title="Create story"
      backIcon="close"
      actions={<IconButton icon="settings-outline" label="Story privacy" onPress={onPrivacy} />}
    >
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.tools}
        contentContainerStyle={styles.toolRow}
      >
        <Tool title="Text" icon="text-outline" onPress={onText} />
        <Tool
          title="Music"
          icon="musical-notes-outline"
          onPress={() => alert('Music', 'Music feature coming soon!')}
        />
        <Tool
          title="AI images"
          icon="sparkles-outline"
          onPress={() => alert('AI Images', 'AI image generation coming soon!')}
        />
        <Tool
          title="Collage"
          icon="grid-outline"
          onPress={() => alert('Collage', 'Collage creation coming soon!')}
        />
        <Tool title="Select multiple" icon="copy-outline" onPress={() => handleSelectMultiple(onChoose)} />
        {hasCamera() && (
          <Tool title="Camera" icon="camera-outline" onPress={() => handleTakePhoto(onChoose)} />
        )}
      </ScrollView>
      <MediaGallery onChoose={onChoose} />
    </Screen>
  )
}

function Tool({ title, icon, onPress }: { title: string; icon: IconName; onPress: () => void }) {
  const styles = useStyles()
  const { tones } = useTheme()
  return (
    <Touchable onPress={onPress} style={styles.tool} activeStyle={{ borderColor: tones.primary.text }}>
      <Icon name={icon} size={26} color={tones.primary.text} />
      <Text variant="label" align="center">
        {title}
      </Text>
    </Touchable>
  )
}

/**
 * A choice goes into the shared draft as soon as it is pressed, so going back needs no
 * confirmation and loses nothing.
 */
function Privacy({ story: { draft, change }, onBack }: { story: StoryDraft; onBack: () => void }) {
  const { tones } = useTheme()
  const styles = useStyles()
  const [isMutedOpen, setMutedOpen] = useState(false)
  return (
    <Screen title="Story privacy" onBack={onBack}>
      <View style={styles.words}>
        <Text variant="heading">Who can see your story?</Text>
        <Text color="secondary">Your story will be visible for 24 hours on Tethervow and Messages.</Text>
      </View>
      <View role="radiogroup" aria-label="Who can see your story?">
        {audiences.map(({ level, title, emoji, line }) => {
          // The draft holds a single level, so one row at most is chosen as long as the levels
          // differ.
          const isChosen = draft.privacyLevel === level
          return (
            <Touchable
              key={level}
              role="radio"
              aria-checked={isChosen}
              onPress={() => change({ privacyLevel: level })}
              style={[styles.audience, isChosen && { backgroundColor: tones.primary.tint }]}
            >
              <Text style={styles.emoji}>{emoji}</Text>
              <View style={styles.grow}>
                <Text variant="strong">{title}</Text>
                <Text variant="small" color="secondary">
                  {line}
                </Text>
              </View>
              <Icon
                name={isChosen ? 'radio-button-on' : 'radio-button-off'}
                color={isChosen ? tones.primary.text : tones.control}
              />
            </Touchable>
          )
        })}
      </View>
      <Text variant="heading">Other settings</Text>
      <ListRow
        title="Stories you've muted"
        leading={<Text style={styles.emoji}>🔇</Text>}
        onPress={() => setMutedOpen(true)}
      />
      <Sheet visible={isMutedOpen} title="Muted Stories" onClose={() => setMutedOpen(false)}>
        <Text color="secondary">No muted stories</Text>
      </Sheet>
    </Screen>
  )
}

/**
 * The negative margin of tools and the padding of toolRow cancel out: the first tool starts where
 * it would without either, while the row can scroll out past that on both sides. Without flexGrow
 * at 0 the horizontal ScrollView would take a share of the free height.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  tools: { flexGrow: 0, marginHorizontal: -space.l },
  toolRow: { gap: space.s, paddingHorizontal: space.l },
  tool: {
    width: 104,
    minHeight: 92,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    padding: space.s,
    borderWidth: 1,
    borderColor: colors.border.light,
    borderRadius: radius.l,
    backgroundColor: tones.surface,
  },
  words: { gap: space.xs },
  audience: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 64,
    padding: space.m,
    borderRadius: radius.m,
  },
  emoji: { fontSize: 22, lineHeight: 30 },
  grow: { flex: 1 },
}))
