/*
 * Shows one legal document to staff, with its state, its acceptances and its places, and offers to
 * view, edit, switch or delete it. Viewing goes to the document's route by slug and editing is
 * handed to the parent, while switching and deleting go through one shared runner that blocks both
 * buttons and reports failures. The card does not change its own document: after a change the
 * queries are read again and the parent passes new props.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { mediumDate } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Fact, Facts } from '#/ui/Fact'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import { locationLabel } from './displayLocations'
import { deleteDocument, switchDocument } from './legalDocuments'

interface Props {
  /**
   * Passed whole to the switch and delete functions, which take the id from it, and for switching
   * the current state too.
   */
  document: LegalDocument
  /** How many members accepted it. */
  acceptances: number | undefined
  /**
   * Called without arguments; the parent already knows which document this card shows.
   */
  onEdit: () => void
}

/** A legal document as staff see it in their list. */
export function LegalDocumentCard({ document, acceptances, onEdit }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  // Shared by switching and deleting, so one cannot start while the other is running. It belongs
  // to this card, so the buttons of other documents stay usable.
  const [busy, setBusy] = useState(false)
  const { title, slug, version, isActive, isRequired, displayLocation, updatedAt } = document

  // Runs one change and tells by its result whether it worked. Errors end here with a log entry
  // and an alert, so callers need no catch of their own.
  const run = async (action: (document: LegalDocument) => Promise<unknown>, log: string, failure: string) => {
    setBusy(true)
    try {
      await action(document)
      return true
    } catch (error) {
      // The log gets the error's own message, the reader of the screen a general one.
      console.error(log, (error as Error).message)
      alert('Error', failure)
      return false
    } finally {
      // Runs after success and failure alike; without it a failed change would leave both buttons
      // disabled.
      setBusy(false)
    }
  }
  // The result is not needed, as run has already reported a failure. switchDocument waits for the
  // lists to be read again, so the button stays disabled until then and a second tap does not work
  // from the old state.
  const handleToggleActive = () =>
    run(switchDocument, 'Failed to toggle document:', 'Failed to update document')
  const handleDelete = async () => {
    // Asked before run, so the buttons are not marked busy while the question is open.
    const isSure = await confirm({
      title: 'Delete Document',
      message: `Are you sure you want to delete "${title}"? This action cannot be undone.`,
      yes: 'Delete',
      destructive: true,
    })
    // Declining skips the deletion altogether, and a failed one returns false, so the success
    // message follows a completed deletion and nothing else.
    if (isSure && (await run(deleteDocument, 'Failed to delete document:', 'Failed to delete document'))) {
      alert('Success', 'Document deleted successfully')
    }
  }

  // The acceptances line is missing both while the count is unknown and when it is 0. Boolean
  // matters there: a bare 0 would be rendered as text outside a Text, which React Native rejects.
  // The comparison with 0 does the same for the places.
  return (
    <Card>
      <View style={[styles.stripe, { backgroundColor: isActive ? tones.success.fill : tones.control }]} />
      <View style={styles.head}>
        <Icon name="document-text-outline" size={24} color={isActive ? tones.primary.text : tones.faint} />
        <View style={styles.fill}>
          <Text variant="heading" color={isActive ? 'primary' : 'secondary'}>
            {title}
          </Text>
          <View style={styles.row}>
            <Badge title={`v${version}`} />
            {isRequired && <Badge title="Required" tone="danger" />}
          </View>
        </View>
      </View>
      {Boolean(acceptances) && (
        <View style={styles.row}>
          <Icon name="people-outline" size={18} color={tones.neutral.text} />
          <Text variant="small" color="secondary">
            {acceptances} acceptances
          </Text>
        </View>
      )}
      <Facts>
        <Fact inline label="Status" value={isActive ? 'Active' : 'Inactive'} />
        <Fact inline label="Required" value={isRequired ? 'Yes' : 'No'} />
        <Fact inline label="Updated" value={mediumDate(updatedAt)} />
      </Facts>
      {displayLocation.length > 0 && (
        <View style={styles.row}>
          <Text variant="small" color="secondary">
            Display Locations:
          </Text>
          {displayLocation.map(location => (
            <Badge key={location} title={locationLabel(location)} />
          ))}
        </View>
      )}
      <View style={styles.row}>
        <Button
          title="View"
          accessibilityLabel={`View ${title}`}
          size="small"
          style={styles.button}
          variant="tinted"
          onPress={() => router.push(`/legal/${slug}`)}
        />
        <Button
          title="Edit"
          accessibilityLabel={`Edit ${title}`}
          size="small"
          style={styles.button}
          variant="tinted"
          onPress={onEdit}
        />
        <Button
          title={isActive ? 'Deactivate' : 'Activate'}
          accessibilityLabel={`${isActive ? 'Deactivate' : 'Activate'} ${title}`}
          size="small"
          style={styles.button}
          variant="tinted"
          tone={isActive ? 'warning' : 'success'}
          disabled={busy}
          onPress={handleToggleActive}
        />
        <Button
          title="Delete"
          accessibilityLabel={`Delete ${title}`}
          size="small"
          style={styles.button}
          variant="tinted"
          tone="danger"
          disabled={busy}
          onPress={handleDelete}
        />
      </View>
    </Card>
  )
}

/**
 * The stripe is positioned absolutely, so it takes no room from the card's content. Rows wrap,
 * which lets four buttons or many places fit a narrow screen.
 */
const useStyles = themedStyles(() => ({
  stripe: {
    position: 'absolute',
    left: 0,
    top: space.xl,
    bottom: space.xl,
    width: 4,
    borderRadius: radius.s,
  },
  head: { flexDirection: 'row', gap: space.m },
  fill: { flex: 1, gap: space.s },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s },
  button: { paddingHorizontal: space.m },
}))
