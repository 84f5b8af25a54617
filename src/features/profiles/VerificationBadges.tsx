/*
 * Turns a member's verification flags into a centred, wrapping row of success badges, one for each
 * flag that is set.
 */
import { StyleSheet, View } from 'react-native'
import type { User } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { space } from '#/ui/metrics'

type Verifications = User['verifications']

/**
 * Badges appear in this order whatever order the flags come in. Titles double as React keys, so
 * they must differ.
 */
const proofs: { flag: keyof Verifications; title: string }[] = [
  { flag: 'phone', title: 'Phone Verified' },
  { flag: 'email', title: 'Email Verified' },
  { flag: 'id', title: 'ID Verified' },
]

/** What a member has proven of themselves. */
export function VerificationBadges({ verifications }: { verifications: Verifications }) {
  const proven = proofs.filter(({ flag }) => verifications[flag])
  // With nothing proven there is no empty View left for a parent to space.
  if (proven.length === 0) return null
  return (
    <View style={styles.badges}>
      {proven.map(({ title }) => (
        <Badge key={title} title={title} tone="success" icon="checkmark-circle" />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  badges: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.s },
})
