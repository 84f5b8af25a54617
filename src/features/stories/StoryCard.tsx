/*
 * Draws stories as tall cards: one to create a story, one for another member's and one for the
 * reader's own. All share a pressable frame that clips its content and can add a ring for what is
 * new. The two story cards lay the same ground first, made of colour, picture, words and shade,
 * and then put a badge and names over it. Long words are cut before they are drawn, so a card
 * keeps its size whatever was written.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { LineGrounds } from './LineGrounds'
import { storyTime } from './StoryHeader'
import { StoryPreview } from './StoryPreview'
import { type Status, whyPast } from './story'
import type { StatusFeedItem } from './storyFeed'
import { useStoryFile } from './storyFiles'
import { alignmentOf, DEFAULT_COLOR, getTextEffectStyle, getTextStyle, lineGroundOf } from './textStyles'

/**
 * The dots come on top of the limit: with 30, a text of 30 stays whole and one of 31 becomes 30
 * characters and three dots.
 */
const cut = (text: string, most: number) => (text.length > most ? `${text.slice(0, most)}...` : text)
/**
 * Limit for a caption, and for a text story's words when they are cut as one piece.
 */
const CAPTION = 30
/**
 * Limit for each line, used when the text effect has a ground behind every line.
 */
const LINE = 20

interface CardProps {
  isNew?: boolean
  onPress: () => void
  onPressIn?: () => void
  children: ReactNode
}

/**
 * Children paint in the order given. The ring comes last to lie above them, and lets touches
 * through to the card.
 */
function Card({ isNew = false, children, ...press }: CardProps) {
  const styles = useStyles()
  return (
    <Touchable {...press} style={styles.card} activeStyle={{ opacity: 0.9 }}>
      {children}
      {isNew && <View role="img" aria-label="New story" style={styles.ring} />}
    </Touchable>
  )
}

export function CreateCard({ onPress }: { onPress: () => void }) {
  const styles = useStyles()
  // Without a picture the card's own gradient shows behind the band and the plus.
  const picture = useApp(state => state.currentUser?.profilePicture)
  return (
    <Card onPress={onPress}>
      {picture && <Photo uri={picture} label="" style={styles.fill} />}
      <View style={styles.band} />
      <View style={styles.plus}>
        <Icon name="add" size={26} color="#FFFFFF" />
      </View>
      <Text variant="caption" color="white" align="center" style={[styles.words, styles.name]}>
        Create story
      </Text>
    </Card>
  )
}

interface ItemProps {
  item: StatusFeedItem
  onPress: () => void
  onPressIn?: () => void
}

export function OtherUserStoryCard({ item, ...press }: ItemProps) {
  const styles = useStyles()
  // A text story's words are already drawn by the ground, so the caption below the name is kept
  // for photos and videos.
  const { latest_status: story, user_name, user_avatar, has_unviewed } = item
  return (
    <Card isNew={has_unviewed} {...press}>
      <Ground story={story} />
      <Badge name={user_name} uri={user_avatar} isMarked={has_unviewed} />
      <View style={styles.words}>
        <Text variant="caption" color="white" numberOfLines={1} style={styles.name}>
          {user_name}
        </Text>
        {story.content_type !== 'text' && story.text_content && <Caption>{story.text_content}</Caption>}
      </View>
    </Card>
  )
}

/** The story itself, small: its picture, or its words on their colour. */
function Ground({ story }: { story: Status }) {
  const styles = useStyles()
  const isText = story.content_type === 'text'
  // A text story's file is its background image, any other's is the photo or video itself. That is
  // why the preview is told "image" for a text story, whatever its own type says.
  const address = useStoryFile(isText ? story.background_image_path : story.media_path)
  // False for photos and videos, and empty for a text story without a colour. Where there is a
  // colour the shade covers 30% of the card, 60 of its 200, instead of 45%.
  const ground = isText && story.background_color
  return (
    <>
      {ground && <View style={[styles.fill, { backgroundColor: ground }]} />}
      {address && <StoryPreview address={address} type={isText ? 'image' : story.content_type} />}
      {isText && <TextPreview story={story} />}
      <View style={[styles.shade, Boolean(ground) && styles.faintShade]} />
    </>
  )
}

export function YourStoryCard({ item, ...press }: ItemProps) {
  const styles = useStyles()
  // The badge takes its name from the signed-in member, and its picture from there too if the feed
  // item has none. The badge is marked at all times, while the ring for new stories is not asked
  // for here.
  const me = useApp(state => state.currentUser)
  const { latest_status: story, user_name, user_avatar } = item
  return (
    <Card {...press}>
      <View role="img" aria-label="Your story" />
      <Ground story={story} />
      <Badge name={me?.fullName || 'U'} uri={user_avatar ?? me?.profilePicture} isMarked />
      <View style={styles.words}>
        <Text variant="caption" color="white" numberOfLines={1} style={styles.name}>
          {user_name}
        </Text>
        <Text variant="caption" color="white" style={styles.small}>
          {whyPast(story) ?? storyTime(story.created_at)}
        </Text>
        {story.content_type !== 'text' && story.text_content && <Caption>{story.text_content}</Caption>}
      </View>
    </Card>
  )
}

/**
 * Takes a plain string, since it is cut by length. The limit of two lines still applies where 30
 * characters are too wide.
 */
function Caption({ children }: { children: string }) {
  const styles = useStyles()
  return (
    <Text variant="caption" color="white" numberOfLines={2} style={styles.small}>
      {cut(children, CAPTION)}
    </Text>
  )
}

function Badge({
  name,
  uri,
  isMarked,
}: {
  name: string
  uri?: string | null | undefined
  /**
   * Gives the border the primary colour; otherwise it has the page's.
   */
  isMarked: boolean
}) {
  const styles = useStyles()
  const { tones } = useTheme()
  return (
    <View style={[styles.badge, isMarked && { borderColor: tones.primary.fill }]}>
      <Avatar name={name} uri={uri} size={32} />
    </View>
  )
}

/** A text story's first words, dressed as in the story. */
function TextPreview({ story }: { story: Status }) {
  const styles = useStyles()
  // With a ground behind the lines, the first two are trimmed and cut one by one; a third is
  // dropped without dots. "Happy birthday to my best friend" then becomes "Happy birthday to
  // my...". Without a ground the text is cut as a whole, to "Happy birthday to my best frie...".
  const alignment = alignmentOf(story.text_alignment)
  const textStyle = getTextStyle(story.text_style, true)
  const text = story.text_content ?? ''
  const lines = text.split('\n').slice(0, 2)
  const shown = lineGroundOf(story.text_effect)
    ? lines.map(line => cut(line.trim(), LINE)).join('\n')
    : cut(text, CAPTION)
  // The grounds get the same text, alignment and style as the words above them, and a reach of 6
  // and 4 that equals the words' padding. Change one without the other and the grounds no longer
  // fit the lines.
  return (
    <View style={styles.preview}>
      <View>
        <LineGrounds
          text={shown}
          effect={story.text_effect}
          reach={{ x: 6, y: 4 }}
          {...{ alignment, textStyle }}
        />
        <Text
          numberOfLines={2}
          style={[
            styles.previewText,
            textStyle,
            getTextEffectStyle(story.text_effect, story.background_color ?? DEFAULT_COLOR, true),
            { textAlign: alignment },
          ]}
        >
          {shown}
        </Text>
      </View>
    </View>
  )
}

/**
 * Keeps white words readable over bright pictures.
 */
const textShade = {
  textShadowColor: '#000000B3',
  textShadowOffset: { width: 0, height: 1 },
  textShadowRadius: 3,
}

/**
 * The plus is centred on the card: 32 + 24 is half of 112, and 76 + 24 half of 200. The badge's
 * radius of 19 is half of its avatar of 32 with a border of 3 on each side. `DD` and `AA` add
 * opacity to the primary colour, which must be six-digit hex for that.
 */
const useStyles = themedStyles(({ tones }) => ({
  card: {
    width: 112,
    height: 200,
    borderRadius: 12,
    overflow: 'hidden',
    ...gradient(`180deg, ${tones.primary.fill}, ${tones.primary.fill}DD, ${tones.primary.fill}AA`),
  },
  ring: {
    position: 'absolute',
    inset: 0,
    borderWidth: 2,
    borderRadius: 12,
    borderColor: tones.primary.fill,
    pointerEvents: 'none',
  },
  fill: { position: 'absolute', width: '100%', height: '100%' },
  band: { position: 'absolute', left: 0, right: 0, bottom: 0, height: '40%', backgroundColor: '#00000099' },
  plus: {
    position: 'absolute',
    top: 76,
    left: 32,
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    borderWidth: 4,
    borderColor: tones.page,
    backgroundColor: tones.primary.fill,
  },
  shade: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: '45%',
    ...gradient('180deg, #00000000, #00000066, #000000C0'),
  },
  faintShade: { height: '30%' },
  badge: {
    position: 'absolute',
    top: 8,
    left: 8,
    padding: 0,
    borderWidth: 3,
    borderRadius: 19,
    borderColor: tones.page,
    backgroundColor: tones.page,
  },
  words: { position: 'absolute', left: 8, right: 8, bottom: 10 },
  name: { fontWeight: '700', ...textShade },
  small: { fontSize: 11, lineHeight: 14, ...textShade },
  preview: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
  },
  previewText: { paddingHorizontal: 6, paddingVertical: 4 },
}))
