/*
 * Draws a row with a tick box, the document's title and version, and a link to its text. The row
 * is controlled: `isAccepted` comes in from the owner, and a press on the box only reports the
 * opposite value. Ticking and reading are separate press areas, so opening the document doesn't
 * accept it; the title and the link both lead to `onViewDocument`.
 */
import { View } from 'react-native'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { Badge } from '#/ui/Badge'
import { Icon } from '#/ui/Icon'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'

interface Props {
  document: LegalDocument
  isAccepted: boolean
  /**
   * Receives the state that is wanted, not the present one: an empty box reports true. The box
   * changes only when the owner passes the new value back.
   */
  onToggle: (documentId: string, isAccepted: boolean) => void
  onViewDocument: (document: LegalDocument) => void
  /**
   * Adds the asterisk and the badge and nothing more. Holding a reader back until the document is
   * ticked is up to the owner.
   */
  required?: boolean
}

/** A legal document to read and agree to. Its owner keeps the tick. */
export function LegalAcceptanceCheckbox({
  document,
  isAccepted,
  onToggle,
  onViewDocument,
  required = false,
}: Props) {
  // Icon takes its colour as a prop, so the tones are needed here as well as inside the styles.
  const styles = useStyles()
  const { tones } = useTheme()
  // `onToggle` gets the id without the version, so an owner that records which version was
  // accepted has to take it from the document.
  const { id, title, version } = document

  return (
    <View style={[styles.row, isAccepted && styles.accepted]}>
      <Touchable
        role="checkbox"
        aria-checked={isAccepted}
        aria-label={`I accept: ${title}`}
        onPress={() => onToggle(id, !isAccepted)}
        style={styles.box}
      >
        <Icon
          name={isAccepted ? 'checkbox' : 'square-outline'}
          size={24}
          color={isAccepted ? tones.primary.text : tones.control}
        />
      </Touchable>
      <View style={styles.text}>
        <Touchable
          aria-label={`${title}, view full document`}
          onPress={() => onViewDocument(document)}
          style={styles.title}
        >
          <Text variant="strong">
            {required && <Text color="on-danger">* </Text>}
            {title}
          </Text>
        </Touchable>
        <View style={styles.facts}>
          {required && <Badge title="REQUIRED" tone="danger" />}
          <Text variant="small" color="secondary">
            Version {version}
          </Text>
        </View>
        <Touchable
          role="link"
          aria-label="View full document"
          accessibilityHint="Opens the full document so you can read it, then you can go back to accept"
          onPress={() => onViewDocument(document)}
          style={styles.link}
        >
          <Text variant="label" color="on-primary">
            View Full Document
          </Text>
          <Icon name="open-outline" size={16} color={tones.primary.text} />
        </Touchable>
      </View>
    </View>
  )
}

/**
 * `accepted` comes after `row` and changes only the border's colour; the width stays 1, so ticking
 * shifts nothing. The row has no left padding, which lets the press area of the box reach the
 * edge. TOUCH is the least height of the box, the title and the link.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  row: {
    flexDirection: 'row',
    paddingVertical: space.s,
    paddingRight: space.m,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: colors.border.medium,
    backgroundColor: tones.surface,
  },
  accepted: { borderColor: tones.primary.text },
  box: { width: TOUCH + space.xs, minHeight: TOUCH, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1 },
  title: { minHeight: TOUCH, justifyContent: 'center' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s },
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    minHeight: TOUCH,
  },
}))
