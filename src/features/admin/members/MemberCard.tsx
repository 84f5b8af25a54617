/*
 * Shows one account with its badges, its proofs and the decisions an admin can take about it. What
 * is offered depends on the viewer: super admins also get role changes and deletion, and nobody
 * gets decisions about their own account. The actions themselves are handlers from the members
 * module, which receive the account. Whether the restrictions are open is the parent's to decide,
 * and the card just asks for a change.
 */
import { StyleSheet, View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { isAtLeast } from '#/features/admin/roles'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Chip, Chips } from '#/ui/Chip'
import { radius, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { VerifiedMark } from '#/ui/VerifiedMark'
import {
  type Account,
  handleBanUser,
  handleChangeRole,
  handleDeleteUser,
  handleVerifyUser,
  roleTitle,
} from './members'
import { RestrictionsPanel } from './RestrictionsPanel'

/**
 * The open state comes from outside, so that opening one member can close another.
 */
interface Props {
  account: Account
  /** Whether the member's restrictions are shown. */
  isOpen: boolean
  /**
   * Asks for the state it names: true to open, false to close.
   */
  onOpen: (isOpen: boolean) => void
}

/**
 * The names have to match the account's columns, as each is completed with "_verified": 'phone'
 * reads phone_verified. Being literals, they let the compiler check those keys.
 */
const proofs = [
  { proof: 'phone', title: 'Phone' },
  { proof: 'email', title: 'Email' },
  { proof: 'id', title: 'ID' },
] as const

/** One member, and what admins can do about them. */
export function MemberCard({ account, isOpen, onOpen }: Props) {
  // Needed for two questions: whether this is the viewer's own account, and how much the viewer
  // may do.
  const me = useApp(state => state.currentUser)
  // Covers an empty name as well as a missing one.
  const name = account.full_name || 'Unknown'
  // Shapes what is offered on this card; it is worked out from the viewer's role, not from the
  // account's.
  const isSuperAdmin = isAtLeast(me?.role, 'super_admin')

  // Proofs stay available on one's own account, while the decisions are left out there. Ban and
  // Unban call the same handler, and banned_at picks the wording and the tone. Restrictions
  // toggles, so a second press closes the panel, just as the panel's own onClose does.
  return (
    <Card>
      <MemberHead
        leading={<Avatar uri={account.profile_picture} name={name} />}
        name={name}
        marks={account.id_verified && <VerifiedMark label="ID verified" />}
        badges={
          <>
            <Badge title={roleTitle(account.role)} tone={account.role === 'user' ? 'neutral' : 'primary'} />
            {account.banned_at && <Badge title="Banned" tone="danger" />}
          </>
        }
        lines={[account.email, formatPhoneNumberForDisplay(account.phone_number)]}
      />
      <Chips>
        {proofs.map(({ proof, title }) => (
          <Proof
            key={proof}
            title={title}
            isProven={account[`${proof}_verified`]}
            onPress={() => handleVerifyUser(account, proof)}
          />
        ))}
      </Chips>
      {account.id !== me?.id && (
        <Decisions
          about={name}
          decisions={[
            ...(isSuperAdmin ? [{ title: 'Role', take: async () => handleChangeRole(account) }] : []),
            account.banned_at
              ? { title: 'Unban', tone: 'success', take: () => handleBanUser(account) }
              : { title: 'Ban', tone: 'danger', take: () => handleBanUser(account) },
            { title: 'Restrictions', tone: 'neutral', take: async () => onOpen(!isOpen) },
            ...(isSuperAdmin
              ? [
                  {
                    title: 'Delete',
                    tone: 'danger' as const,
                    variant: 'plain' as const,
                    // Offered to super admins alone, and last in the row in a plain style that
                    // sets it apart from the others.
                    take: () => handleDeleteUser(account),
                  },
                ]
              : []),
          ]}
        />
      )}
      {isOpen && <RestrictionsPanel member={account.id} onClose={() => onOpen(false)} />}
    </Card>
  )
}

/** One size, whether it can still be pressed or not. */
function Proof({ title, isProven, onPress }: { title: string; isProven: boolean; onPress: () => void }) {
  // Needed for the proven look alone, but hooks have to run before the early return below.
  const { tones } = useTheme()
  // Pressing a missing proof calls the handler for it. A proven one is a plain view without a
  // press, so a proof cannot be withdrawn from here.
  if (!isProven) return <Chip title={`${title} ✗`} onPress={onPress} />
  return (
    <View style={[styles.proven, { backgroundColor: tones.success.tint }]}>
      <Text variant="label" style={{ color: tones.success.text }}>{`${title} ✓`}</Text>
    </View>
  )
}

/**
 * The minimum height is the touch size, though the view cannot be pressed, so that proven and
 * missing proofs line up in one row.
 */
const styles = StyleSheet.create({
  proven: { minHeight: TOUCH, paddingHorizontal: 15, justifyContent: 'center', borderRadius: radius.round },
})
