/*
 * Draws one legal document, or a loading or not-found screen in its place. The stored text goes
 * through legalBlocks, which splits it into headings, paragraphs and lists, and ContentBlock draws
 * each of them with native text components. Paragraphs and list items pass on through MarkedText,
 * which turns marksIn's pieces into bold, italic and linked text. Nothing is fetched here: the
 * parent supplies the document and the loading state.
 */
import { View } from 'react-native'
import { longDate } from '#/lib/dates'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { externalLink } from '#/ui/externalLink'
import { goBack } from '#/ui/goBack'
import { Icon } from '#/ui/Icon'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import { type Block, legalBlocks, marksIn } from './legalContent'

interface Props {
  /**
   * Null and undefined are treated alike: once loading is over, both mean that there is no such
   * document.
   */
  document: LegalDocument | null | undefined
  isLoading: boolean
  /** Opened from where the member is asked to accept it. */
  fromAcceptance: boolean
}

export function LegalDocumentViewer({ document, isLoading, fromAcceptance }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()

  // Has to come before the test for a document, which is also absent during loading; the other way
  // round, every opening would begin with "Document Not Found".
  if (isLoading) {
    return (
      <Screen title="Loading...">
        <View style={styles.loading}>
          <Spinner size="large" />
          <Text color="secondary">Loading document...</Text>
        </View>
      </Screen>
    )
  }
  if (!document) {
    return (
      <Screen title="Document Not Found">
        <EmptyState
          icon="document-text-outline"
          title="Document Not Found"
          text="The document you're looking for doesn't exist or has been removed."
        />
      </Screen>
    )
  }
  const { title, version, isRequired, updatedAt, content } = document
  // Each render that gets this far parses the content again, so legalBlocks has to stay pure and
  // quick. The same content gives the same blocks in the same order, which is what lets their
  // index serve as key.
  return (
    <Screen
      title={title}
      reading
      footer={fromAcceptance && <Button title="Back to accept" onPress={goBack} />}
    >
      <View style={styles.hero}>
        <View style={styles.shield}>
          <Icon name="shield-checkmark-outline" size={36} color={tones.primary.text} />
        </View>
        <Text variant="title" level={null} align="center">
          {title}
        </Text>
        <View style={styles.badges}>
          <Badge title={`v${version}`} icon="pricetag-outline" />
          {isRequired && <Badge title="Required" tone="danger" />}
        </View>
      </View>
      <Card style={styles.date}>
        <Icon name="calendar-outline" size={22} color={tones.primary.text} />
        <View>
          <Text variant="caption" color="secondary" style={styles.capitals}>
            Last Updated
          </Text>
          <Text variant="strong">{longDate(updatedAt)}</Text>
        </View>
      </Card>
      <Card>
        <View style={styles.contentHead}>
          <View style={styles.rule} />
          <Text variant="caption" color="secondary" style={styles.capitals}>
            Document Content
          </Text>
          <View style={styles.rule} />
        </View>
        {legalBlocks(content).map((block, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a text's blocks keep their places
          <ContentBlock key={index} block={block} />
        ))}
      </Card>
      <Text variant="small" color="secondary" align="center" style={styles.closing}>
        By using this service, you acknowledge that you have read, understood, and agree to be bound by this
        document.
      </Text>
    </Screen>
  )
}

/**
 * Levels 3 to 6 have no entry and fall back to 'strong' where this is read.
 */
const headingSizes = { 1: 'title', 2: 'heading' } as const

/**
 * Paragraphs and headings return early, which leaves the list as the only kind for the last
 * return. A further kind of Block would need its own branch before that.
 */
function ContentBlock({ block }: { block: Block }) {
  const styles = useStyles()
  // Paragraphs and list items are searched for inline marks; a heading is drawn as it is, so
  // asterisks in one stay visible.
  if (block.kind === 'paragraph') return <MarkedText>{block.text}</MarkedText>
  if (block.kind === 'heading') {
    // Moves levels down by one and stops at 6: level 1 becomes 2, and level 6 stays 6 instead of
    // becoming 7. The cast only satisfies the lookup's type; for a level of 3 or more the result
    // is undefined, and the fallback applies.
    return (
      // The document's name is the page's first heading.
      <Text
        variant={headingSizes[block.level as 1 | 2] ?? 'strong'}
        level={Math.min(block.level + 1, 6)}
        style={styles.heading}
      >
        {block.text}
      </Text>
    )
  }
  // The roles tell assistive technology that this is a list, so the drawn bullet is hidden from it
  // and isn't read out before each item. The text stands in a flexible box of its own, so long
  // items wrap beside the bullet and not under it.
  return (
    <View role="list" style={styles.list}>
      {block.items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text's items keep their places
        <View key={index} role="listitem" style={styles.item}>
          <Text variant="strong" color="on-primary" aria-hidden>
            •
          </Text>
          <View style={styles.itemText}>
            <MarkedText>{item}</MarkedText>
          </View>
        </View>
      ))}
    </View>
  )
}

/**
 * The keys are the kinds of Mark, looked up by mark.kind below. A new kind needs an entry here.
 */
const marked = {
  bold: { fontWeight: '700' },
  italic: { fontStyle: 'italic' },
  link: { textDecorationLine: 'underline' },
} as const

/**
 * Nests the pieces in one Text so that they flow as a single paragraph. "**Bold** text" becomes a
 * bold "Bold" and a plain " text", whose leading space keeps the words apart. Pieces without a
 * kind go through LinkifiedText instead of getting a style. For kinds other than link the spread
 * receives false, which adds no props.
 */
const MarkedText = ({ children }: { children: string }) => (
  <Text>
    {marksIn(children).map((mark, index) =>
      mark.kind ? (
        <Text
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text keep their places
          key={index}
          {...(mark.kind === 'link' && externalLink(mark.address))}
          color={mark.kind === 'link' ? 'on-primary' : undefined}
          style={marked[mark.kind]}
        >
          {mark.text}
        </Text>
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text keep their places
        <LinkifiedText key={index}>{mark.text}</LinkifiedText>
      ),
    )}
  </Text>
)

/**
 * The two rules share the free width equally, which keeps the caption between them in the middle.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  loading: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.l },
  hero: { alignItems: 'center', gap: space.m, paddingVertical: space.l },
  shield: { padding: space.l, borderRadius: radius.round, backgroundColor: tones.primary.tint },
  badges: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.s },
  date: { flexDirection: 'row', alignItems: 'center' },
  capitals: { textTransform: 'uppercase', letterSpacing: 0.6 },
  contentHead: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  rule: { flex: 1, height: 1, backgroundColor: colors.border.light },
  heading: { marginTop: space.l },
  list: { gap: space.s },
  item: { flexDirection: 'row', gap: space.s },
  itemText: { flex: 1 },
  closing: { fontStyle: 'italic' },
}))
