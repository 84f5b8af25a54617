import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { isAtLeast } from '#/features/admin/roles'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Chip, Chips } from '#/ui/Chip'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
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

interface Props {
  account: Account
  /** Whether the member's restrictions are shown. */
  isOpen: boolean
  onOpen: (isOpen: boolean) => void
}

const proofs = [
  { proof: 'phone', title: 'Phone' },
  { proof: 'email', title: 'Email' },
  { proof: 'id', title: 'ID' },
] as const

/** One member, and what admins can do about them. */
export function MemberCard({ account, isOpen, onOpen }: Props) {
  const me = useApp(state => state.currentUser)
  const name = account.full_name || 'Unknown'
  const isSuperAdmin = isAtLeast(me?.role, 'super_admin')

  return (
    <Card>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <Avatar uri={account.profile_picture} name={name} />
        <View style={{ flex: 1 }}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
            <Text variant="strong" style={{ flexShrink: 1 }}>
              {name}
            </Text>
            {account.id_verified && <VerifiedMark label="ID verified" />}
          </View>
          <Text variant="small" color="secondary">
            {account.email}
          </Text>
          <Text variant="small" color="secondary">
            {formatPhoneNumberForDisplay(account.phone_number)}
          </Text>
        </View>
        <View style={{ alignItems: 'flex-end', gap: space.xs }}>
          <Badge title={roleTitle(account.role)} tone={account.role === 'user' ? 'neutral' : 'primary'} />
          {account.is_banned && <Badge title="Banned" tone="danger" />}
        </View>
      </View>
      <Chips>
        {proofs.map(({ proof, title }) => {
          const isProven = account[`${proof}_verified`]
          return isProven ? (
            <View key={proof} style={{ justifyContent: 'center' }}>
              <Badge title={`${title} ✓`} tone="success" />
            </View>
          ) : (
            <Chip key={proof} title={`${title} ✗`} onPress={() => handleVerifyUser(account, proof)} />
          )
        })}
      </Chips>
      {account.id !== me?.id && (
        <Decisions
          about={name}
          decisions={[
            ...(isSuperAdmin ? [{ title: 'Role', take: async () => handleChangeRole(account) }] : []),
            account.is_banned
              ? { title: 'Unban', tone: 'success', take: () => handleBanUser(account) }
              : { title: 'Ban', tone: 'danger', take: () => handleBanUser(account) },
            { title: 'Restrictions', tone: 'neutral', take: async () => onOpen(!isOpen) },
            ...(isSuperAdmin
              ? [
                  {
                    title: 'Delete',
                    tone: 'danger' as const,
                    variant: 'plain' as const,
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
