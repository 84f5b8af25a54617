/*
 * Lists the documents to accept, keeps the ticks in local state and stores them when the member
 * continues. On showing, it first reads what is already stored, ticks that, and completes by
 * itself if every required document is covered. Otherwise Continue saves the ticked documents and
 * then calls onComplete. Nothing here closes the sheet: it goes when its parent stops rendering
 * it.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { View } from 'react-native'
import { isAbortLikeError } from '#/lib/authSupport'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { type LegalDocument, saveUserAcceptance } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'
import { useAuth } from '#/state/session/useAuth'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { LegalAcceptanceCheckbox } from './LegalAcceptanceCheckbox'

const LONGEST_SAVE_MS = 25_000
const BEFORE_COMPLETION_MS = 300

interface Props {
  missingDocuments: LegalDocument[]
  needsReAcceptance: LegalDocument[]
  /** The member's acceptances are stored. */
  onComplete: () => unknown
  onViewDocument: (document: LegalDocument) => void
  /** Without it the sheet can't be put off. */
  onDismiss?: () => void
}

/** The documents that a member has to accept. Ticks last as long as the sheet shows. */
export const LegalAcceptanceModal = ({ visible, ...sheet }: Props & { visible: boolean }) =>
  visible && <AcceptanceSheet {...sheet} />

/**
 * Keyed by document id. An id that is absent counts as not accepted.
 */
type Ticks = Record<string, boolean>

/**
 * Yields true for documents whose stored version equals the one asked for. With 1.0.0 stored and
 * 1.1.0 asked for, the id is left out, so the member has to tick it anew. A failed query throws,
 * which keeps it apart from an empty answer.
 */
async function readAccepted(userId: string, documents: LegalDocument[]): Promise<Ticks> {
  const { data, error } = await supabase
    .from('user_legal_acceptances')
    .select('document_id, document_version')
    .eq('user_id', userId)
    .in(
      'document_id',
      documents.map(({ id }) => id),
    )
  if (error) throw error
  const versions = new Map(data.map(row => [row.document_id, row.document_version]))
  return Object.fromEntries(
    documents.filter(({ id, version }) => versions.get(id) === version).map(({ id }) => [id, true]),
  )
}

function AcceptanceSheet({
  missingDocuments,
  needsReAcceptance,
  onComplete,
  onViewDocument,
  onDismiss,
}: Props) {
  const { tones } = useTheme()
  const memberId = useAuth().user?.id
  const [ticks, setTicks] = useState<Ticks>({})
  const [saving, setSaving] = useState(false)

  const documents = [...missingDocuments, ...needsReAcceptance]
  // Only required documents count towards completion. With three required and two ticked, the bar
  // stands at 2/3 and Continue is disabled; with none required, 0 equals 0 and Continue is enabled
  // at once.
  const required = documents.filter(({ isRequired }) => isRequired)
  const accepted = required.filter(({ id }) => ticks[id])
  const isComplete = accepted.length === required.length

  // What is asked for may have been accepted meanwhile, on another device.
  const checkFirst = useEffectEvent(async (whenShown: (step: () => unknown) => void) => {
    if (!documents.length) return onComplete()
    if (!memberId) return
    try {
      const stored = await readAccepted(memberId, documents)
      // Ticks made while the query ran come last in the spread and win: a document stored as
      // accepted but unticked meanwhile stays unticked.
      whenShown(() => setTicks(ticked => ({ ...stored, ...ticked })))
      // The length has to be tested apart, because every() is true for an empty list and a sheet
      // with only optional documents would complete before anybody could read it.
      if (!required.length || !required.every(({ id }) => stored[id])) return
      // Leaves the filled ticks on view for 300 ms. Whether the sheet still shows is tested when
      // the timer fires, not when it is set.
      setTimeout(() => whenShown(onComplete), BEFORE_COMPLETION_MS)
    } catch (error) {
      // A failed check leaves the sheet usable, just without ticks from storage.
      if (!isAbortLikeError(error)) console.error('Error checking existing acceptances:', error)
    }
  })
  useEffect(() => {
    // Belongs to this run of the effect; its cleanup turns the later steps of the same run into
    // nothing.
    let isShown = true
    void checkFirst(step => isShown && step())
    return () => {
      isShown = false
    }
  }, [])

  // Saves one after another, optional documents included if ticked, and stops at the first that
  // fails. Those before it stay stored, and another try sends all ticked ones again.
  const saveAll = async (userId: string) => {
    for (const document of documents.filter(({ id }) => ticks[id])) {
      // Found by object identity, which works because documents is spread from these same arrays.
      const context = needsReAcceptance.includes(document) ? 'update' : 'manual'
      if (!(await saveUserAcceptance(userId, document.id, document.version || '1.0.0', context))) {
        throw new Error('Failed to save one or more acceptances. Please try again.')
      }
    }
  }

  const save = async () => {
    if (!isComplete) return alert('Please accept all required documents to continue')
    if (!memberId) return alert('User not found')
    setSaving(true)
    // Ends only the busy state after 25 seconds; the requests under way are not cancelled.
    const limit = setTimeout(setSaving, LONGEST_SAVE_MS, false)
    try {
      await saveAll(memberId)
      // Awaited inside the try, so the button stays busy during the parent's follow-up and a
      // failure there is reported like a failed save.
      await onComplete()
    } catch (error) {
      if (isAbortLikeError(error)) {
        alert('Request was cancelled. Please try again.')
      } else {
        console.error('Failed to save acceptances:', error)
        alert(reasonOf(error, 'Failed to save acceptances. Please try again.'))
      }
    }
    // Reached after failures too, as the catch doesn't rethrow. A timer left running would end the
    // busy state of the next save: one started 20 seconds later would look finished after 5.
    clearTimeout(limit)
    setSaving(false)
  }

  // Unticking stores false instead of removing the id, and that false is what outweighs a stored
  // acceptance in checkFirst.
  const rows = (listed: LegalDocument[]) =>
    listed.map(document => (
      <LegalAcceptanceCheckbox
        key={document.id}
        document={document}
        isAccepted={ticks[document.id] ?? false}
        onToggle={(id, isAccepted) => setTicks({ ...ticks, [id]: isAccepted })}
        onViewDocument={onViewDocument}
        required={document.isRequired}
      />
    ))

  // The sheet's close control and the "View documents first" button share onDismiss. The progress
  // card is left out when nothing is required, which also keeps its division from having a zero
  // divisor.
  return (
    <Sheet
      visible
      title="Legal Documents"
      icon={<Icon name="shield-checkmark-outline" size={26} color={tones.primary.text} />}
      onClose={onDismiss}
      closeLabel="Close and view documents later"
      busy={saving}
      footer={
        <View style={{ flex: 1, gap: space.s }}>
          <Button title="Continue" onPress={save} loading={saving} disabled={!isComplete} />
          {!isComplete && (
            <Text variant="small" color="secondary" align="center">
              Please accept all required documents to continue
            </Text>
          )}
        </View>
      }
    >
      <Text color="secondary">{introduction(missingDocuments.length, needsReAcceptance.length)}</Text>
      {onDismiss && (
        <View style={{ gap: space.xs }}>
          <Button
            title="View documents first"
            variant="tinted"
            size="small"
            onPress={onDismiss}
            disabled={saving}
            style={{ alignSelf: 'flex-start' }}
          />
          <Text variant="small" color="secondary">
            You can close this screen and continue — we'll show a reminder until you accept.
          </Text>
        </View>
      )}
      {missingDocuments.length > 0 && (
        <Section title="New Documents" text={newDocuments(missingDocuments.length)}>
          {rows(missingDocuments)}
        </Section>
      )}
      {needsReAcceptance.length > 0 && (
        <Section title="Updated Documents" text={updatedDocuments(needsReAcceptance.length)}>
          {rows(needsReAcceptance)}
        </Section>
      )}
      {required.length > 0 && (
        <Card title={isComplete ? 'All Required Documents Accepted' : 'Acceptance Progress'}>
          <Progress value={accepted.length / required.length} label="Acceptance Progress" />
          <Text variant="small" color="secondary">
            {accepted.length} of {required.length} required documents accepted
          </Text>
        </Card>
      )}
    </Sheet>
  )
}

interface SectionProps {
  title: string
  text: string
  children: React.ReactNode
}

const Section = ({ title, text, children }: SectionProps) => (
  <View style={{ gap: space.m }}>
    <View>
      <Text variant="strong" level={3}>
        {title}
      </Text>
      <Text variant="small" color="secondary">
        {text}
      </Text>
    </View>
    {children}
  </View>
)

/**
 * Counts of 2 and 1 give the general text, 2 and 0 the one for new documents, 0 and 1 the one for
 * updates.
 */
function introduction(missing: number, updated: number) {
  if (missing && updated) {
    return 'Please review and accept the following legal documents to continue using the app.'
  }
  return missing
    ? 'To continue, please accept the required legal documents below.'
    : 'Some legal documents have been updated. Please review and accept the new versions.'
}

/**
 * Called only for a section that has rows, so a count of 0 needs no wording here or in
 * updatedDocuments.
 */
const newDocuments = (count: number) =>
  count === 1 ? '1 document requires your acceptance' : `${count} documents require your acceptance`

const updatedDocuments = (count: number) =>
  count === 1
    ? '1 document has been updated. Please review and accept the new version.'
    : `${count} documents have been updated. Please review and accept the new versions.`
