import { useState } from 'react'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { Relationship } from '#/state/records'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'
import { Section } from './Section'

/** Asks the partner to end the relationship. */
export function EndRelationship({ relationship }: { relationship: Relationship }) {
  const { t } = useLanguage()
  const endRelationship = useApp(state => state.endRelationship)
  const hasAsked = useApp(state =>
    state.disputes.some(
      ({ relationshipId, status }) => relationshipId === relationship.id && status === 'pending',
    ),
  )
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
      if (!request) throw new Error('')
      alert('Request Sent', 'Your partner will receive a request to confirm ending the relationship.')
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to send end relationship request'))
    }
    setBusy(false)
  }

  return (
    <Section icon="heart-dislike-outline" title="End Relationship" tone="danger">
      <Text color="secondary">
        {hasAsked
          ? 'You have already sent a request to end this relationship. Your partner will be notified and the relationship will end once they confirm or after 7 days.'
          : 'This will send a request to your partner. The relationship will end once they confirm or after 7 days.'}
      </Text>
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
