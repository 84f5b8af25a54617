/*
 * Shows how much a member has proven: a badge or a count, a progress bar and a row for each proof.
 * All of it is derived from the one table of proofs, so an entry added there changes the count,
 * the total and the rows together. The card only reads the flags; its Manage link leads to where
 * they are dealt with.
 */
import { View } from 'react-native'
import type { User } from '#/state/records'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { EntryLink } from './EntryLink'

type Verifications = User['verifications']

/**
 * Typing the flag as a key of Verifications makes the compiler reject a proof that the user record
 * doesn't have. The reverse isn't checked: a flag that exists only in the record is not counted.
 */
const proofs: { flag: keyof Verifications; title: string }[] = [
  { flag: 'phone', title: 'Phone Number' },
  { flag: 'email', title: 'Email Address' },
  { flag: 'id', title: 'Government ID' },
]

/**
 * With phone and ID proven but not the email address this gives 2, so the card reads "2 of 3
 * verified" and the bar stands at two thirds.
 */
export const getVerificationCount = (verifications: Verifications) =>
  proofs.filter(({ flag }) => verifications[flag]).length

/**
 * Compares with the length of the table and not with a fixed 3, so after a proof is added, members
 * who lack it no longer count as fully verified.
 */
export const isFullyVerified = (verifications: Verifications) =>
  getVerificationCount(verifications) === proofs.length

/** What the member has proven of themselves. */
export function VerificationStatus({ verifications }: { verifications: Verifications }) {
  const { tones } = useTheme()
  const count = getVerificationCount(verifications)
  return (
    <Card title="Verification Status" action={<EntryLink title="Manage" path="/verification" />}>
      {isFullyVerified(verifications) ? (
        <Badge title="All verifications completed" tone="verified" icon="checkmark-circle" />
      ) : (
        <Text variant="small" color="secondary">
          {count} of {proofs.length} verified
        </Text>
      )}
      <Progress value={count / proofs.length} label="Verifications" tone="success" />
      <View>
        {proofs.map(({ flag, title }) => {
          const isProven = verifications[flag]
          return (
            <View
              key={flag}
              style={{ flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 40 }}
            >
              <Icon
                name={isProven ? 'checkmark-circle' : 'ellipse-outline'}
                size={22}
                color={isProven ? tones.success.text : tones.control}
              />
              <Text style={{ flex: 1 }}>{title}</Text>
              {isProven && (
                <Text variant="label" color="on-success">
                  Verified
                </Text>
              )}
            </View>
          )
        })}
      </View>
    </Card>
  )
}
