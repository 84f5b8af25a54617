/*
 * Lets a member ask for a relationship to end and explains where that request stands. The store's
 * disputes are narrowed to this relationship, and that list decides both the text, through
 * `wordsFor`, and whether the button can be pressed. Sending goes through a confirmation and then
 * the store's `endRelationship`; the card changes to its waiting state once a pending dispute
 * turns up in the store.
 */
import { useState } from 'react'
import { longDate } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { Dispute, Relationship } from '#/state/records'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'
import { Section } from './Section'

/** What comes of asking. */
function wordsFor(requests: Dispute[]) {
  // A pending request takes precedence over older ones: the text about a declined request is
  // reached only when none is pending.
  const open = requests.find(({ status }) => status === 'pending')
  // Completes the sentences below. With a date the text reads "by itself on" that date; without
  // one it falls back to the general term of 7 days.
  const ending = open?.autoResolveAt
    ? `by itself on ${longDate(open.autoResolveAt)}`
    : 'by itself after 7 days'
  // The two pending cases differ in whether the partner may still refuse. A first request that can
  // be declined also warns that the next one can't be.
  if (open?.canBeDeclined) {
    return `You have already sent a request to end this relationship. It will end once your partner confirms, or ${ending}. Your partner can decline this request, but not the next one.`
  }
  if (open) {
    return `You have already sent a request to end this relationship. It will end ${ending}, or as soon as your partner confirms. This request can't be declined.`
  }
  // One declined request among several is enough. A request without a resolution is compared as an
  // empty string, which isn't in the list, so it doesn't count as declined.
  const wasDeclined = requests.some(({ resolution }) => declined.includes(resolution ?? ''))
  return wasDeclined
    ? "An earlier request of yours was declined. The next one can't be: the relationship will end 7 days after you ask, or as soon as your partner confirms."
    : 'This will send a request to your partner. The relationship will end once they confirm or after 7 days. They can decline once; if you ask again after that, it ends in any case.'
}

/** By the partner, or by staff. */
const declined = ['rejected', 'Rejected by admin']

/** Asks the partner to end the relationship. */
export function EndRelationship({ relationship }: { relationship: Relationship }) {
  const { t } = useLanguage()
  const endRelationship = useApp(state => state.endRelationship)
  const disputes = useApp(state => state.disputes)
  // Filtered here and not in the selector, because `filter` builds a new array on each call and
  // the selector would then never return the same result twice.
  const requests = disputes.filter(({ relationshipId }) => relationshipId === relationship.id)
  // Disables the button and changes its title, so a second request can't be sent from here while
  // one is pending.
  const hasAsked = requests.some(({ status }) => status === 'pending')
  const [busy, setBusy] = useState(false)

  const handleRequestEndRelationship = async () => {
    const isSure = await confirm({
      title: 'End Relationship',
      message: `Are you sure you want to end your relationship with ${relationship.partnerName}?`,
      yes: 'End Relationship',
      no: t('cancel'),
      destructive: true,
    })
    if (!isSure) return
    setBusy(true)
    try {
      const request = await endRelationship(relationship.id, 'User requested to end relationship')
      // A falsy result counts as a failure too. Throwing sends it down the same path as a rejected
      // call, so both end in one alert.
      if (!request) throw new Error('')
      alert('Request Sent', 'Your partner will receive a request to confirm ending the relationship.')
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to send end relationship request'))
    }
    // Reached after success and failure alike, since the catch above doesn't rethrow; otherwise
    // the button would go on loading.
    setBusy(false)
  }

  return (
    <Section icon="heart-dislike-outline" title="End Relationship" tone="danger">
      <Text color="secondary">{wordsFor(requests)}</Text>
      <Button
        title={hasAsked ? 'End Relationship Request Sent' : 'End Relationship'}
        variant="tinted"
        tone={hasAsked ? 'neutral' : 'danger'}
        disabled={hasAsked}
        loading={busy}
        onPress={handleRequestEndRelationship}
        style={{ marginTop: 12 }}
      />
    </Section>
  )
}
