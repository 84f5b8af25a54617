/*
 * Lists the proofs of a member, with a mark for what is verified and a route to what is not.
 * Phone, email and ID come from one table and the flags in me.verifications; the relationship has
 * a row of its own, because its state comes from a separate record and may lack one altogether.
 * Nothing is verified or stored here: every press leads to another screen, at most after a
 * question.
 */
import { router } from 'expo-router'
import { confirm } from '#/lib/dialogs'
import type { Relationship, User } from '#/state/records'
import { Button } from '#/ui/Button'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { useLanguage, useTheme } from '#/ui/theme'
import { Section } from './Section'

/**
 * The flag does two jobs: it picks the field in the member's verifications and ends the route, so
 * 'phone' opens /verification/phone. A new entry needs both a field and a screen of that name.
 */
const proofs: { flag: keyof User['verifications']; title: string; icon: IconName }[] = [
  { flag: 'phone', title: 'Phone Verification', icon: 'call-outline' },
  { flag: 'email', title: 'Email Verification', icon: 'mail-outline' },
  { flag: 'id', title: 'Government ID Verification', icon: 'id-card-outline' },
]

interface Props {
  me: User
  relationship: Relationship | null | undefined
}

/** What is proven of the member, and the way to what isn't yet. */
export function VerificationSettings({ me, relationship }: Props) {
  const { t } = useLanguage()
  const verifyRelationship = async () => {
    // Any existing relationship goes straight to the selfie, whatever its status, with its id in
    // the route. Only without one is the member asked to register first.
    if (relationship) {
      return router.push(`/verification/couple-selfie?relationshipId=${relationship.id}`)
    }
    const wantsTo = await confirm({
      title: 'No Relationship',
      message:
        'You need to register a relationship before you can verify it. Would you like to register one now?',
      yes: 'Register',
      no: t('cancel'),
    })
    if (wantsTo) router.push('/relationship/register')
  }

  // Three outcomes come from this and the record itself: status 'verified' reads "Verified", any
  // other status "Pending", and no relationship "None".
  const isCouple = relationship?.status === 'verified'
  return (
    <Section icon="shield-checkmark-outline" title="Verification Status">
      {proofs.map(({ flag, title, icon }) => {
        const isProven = me.verifications[flag]
        return (
          <ListRow
            key={flag}
            icon={icon}
            title={title}
            subtitle={isProven ? 'Verified' : 'Not Verified'}
            trailing={<Mark isProven={isProven} />}
            onPress={isProven ? undefined : () => router.push(`/verification/${flag}`)}
          />
        )
      })}
      <ListRow
        icon="heart-outline"
        title="Relationship Verification"
        subtitle={isCouple ? 'Verified' : relationship ? 'Pending' : 'None'}
        trailing={<Mark isProven={isCouple} />}
        onPress={verifyRelationship}
      />
      <Button
        title="Re-verify Identity"
        variant="tinted"
        icon="refresh"
        onPress={() => router.push('/verification')}
        style={{ marginTop: 12 }}
      />
    </Section>
  )
}

function Mark({ isProven }: { isProven: boolean }) {
  const { tones } = useTheme()
  return (
    <Icon
      name={isProven ? 'checkmark-circle' : 'close-circle-outline'}
      size={22}
      color={isProven ? tones.success.text : tones.control}
    />
  )
}
