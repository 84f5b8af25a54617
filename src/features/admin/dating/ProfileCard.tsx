/*
 * Shows a dating profile with its state and badges and the buttons to moderate it. Decisions that
 * need details go to onAction, whose owner opens a sheet for them. Lifting a suspension or a limit
 * and removing a badge need none and are carried out from here. The card keeps no copy of the
 * profile, so a change shows once a new one is passed in.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { inWords } from '#/lib/text'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button, type ButtonProps } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Chip, Chips } from '#/ui/Chip'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { moderateProfile, removeBadge } from './datingDecisions'
import type { StaffProfile } from './datingLists'
import type { Action } from './ProfileActionSheet'

interface Props {
  profile: StaffProfile
  /**
   * Called with 'suspend', 'limit', 'badge' or 'delete'. Nothing has been changed at that point.
   */
  onAction: (action: Action) => void
}

export function ProfileCard({ profile, onAction }: Props) {
  const { tones } = useTheme()
  const [isBusy, setBusy] = useState(false)
  // Being suspended and being limited are independent, so a profile can be both and then shows
  // both badges and both buttons for lifting them.
  const { user, badges, admin_suspended: isSuspended, admin_limited: isLimited } = profile
  const name = user?.full_name || 'Unknown'

  // Passes neither a reason nor a function to close with, as there is no sheet. The buttons of the
  // card are disabled until the decision has been carried out.
  const lift = async (decision: 'unsuspend' | 'unlimit') => {
    setBusy(true)
    await moderateProfile(profile, decision)
    setBusy(false)
  }
  // The label for screen readers includes the name, because a list has many buttons with the same
  // title: "Limit: Unknown" for a profile without a name. The look is spread last and therefore
  // wins, so Unsuspend is filled although the default is tinted.
  const button = (title: string, onPress: () => void, look: Partial<ButtonProps> = {}) => (
    <Button
      title={title}
      accessibilityLabel={`${title}: ${name}`}
      size="small"
      variant="tinted"
      disabled={isBusy}
      onPress={onPress}
      style={{ flexGrow: 1, paddingHorizontal: space.s }}
      {...look}
    />
  )

  // Tapping a badge calls removeBadge, which asks before it removes anything. In the bottom row
  // each state has one button: Suspend opens the sheet, and once the profile is suspended,
  // Unsuspend stands in its place and acts at once.
  return (
    <Card>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <Avatar name={name} uri={user?.profile_picture} size={52} />
        <View style={{ flex: 1, gap: 2 }}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
            <Text variant="strong" style={{ flexShrink: 1 }}>
              {name}
            </Text>
            {user?.phone_verified && <VerifiedMark label="Phone verified" size={16} />}
            {user?.id_verified && (
              <VerifiedMark
                label="ID verified"
                icon="shield-checkmark"
                size={16}
                color={tones.primary.text}
              />
            )}
          </View>
          <Text variant="small" color="secondary">
            {profile.email || 'No email'}
          </Text>
        </View>
      </View>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
        {profile.is_active ? <Badge title="Active" tone="success" /> : <Badge title="Inactive" />}
        {isSuspended && <Badge title="Suspended" tone="danger" />}
        {isLimited && <Badge title="Limited" tone="warning" />}
      </View>
      {badges.length > 0 && (
        <View style={{ gap: space.s }}>
          <Text variant="label" color="secondary">
            BADGES:
          </Text>
          <Chips>
            {badges.map(badge => (
              <Chip
                key={badge}
                title={inWords(badge)}
                icon="close"
                onPress={() => removeBadge(profile, badge)}
              />
            ))}
          </Chips>
        </View>
      )}
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
        {isSuspended
          ? button('Unsuspend', () => lift('unsuspend'), { variant: 'filled' })
          : button('Suspend', () => onAction('suspend'))}
        {isLimited
          ? button('Unlimit', () => lift('unlimit'), { variant: 'filled' })
          : button('Limit', () => onAction('limit'))}
        {button('Badge', () => onAction('badge'))}
        {button('Delete', () => onAction('delete'), { tone: 'danger' })}
      </View>
    </Card>
  )
}
