/*
 * Draws a person as a tappable row: picture with a small round mark on its corner, name, note and
 * phone badge, followed by whatever the caller passes as children. The children sit beside the
 * Touchable and not inside it, so `disabled` and `onPress` concern the row itself and leave the
 * caller's own buttons alone. A null person still gives a whole row, since the name has a fallback
 * and the other details are read with `?.`.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import type { DatingIdentity } from './datingProfiles'

interface Props {
  person: DatingIdentity | null
  onPress: () => void
  disabled?: boolean
  /** Beside the name. */
  sparkles?: boolean
  /** Under the name. */
  note: string
  /** On the picture's corner. */
  mark: 'sparkles' | 'heart'
  /** What else can be done. */
  children?: ReactNode
}

/**
 * `||` rather than `??`, so an empty full_name becomes 'Unknown' just as null and a missing person
 * do.
 */
export const nameOf = (person: Pick<DatingIdentity, 'full_name'> | null) => person?.full_name || 'Unknown'

/** Somebody in one of the lists of dating. */
export function PersonRow({ person, onPress, disabled, sparkles = false, note, mark, children }: Props) {
  const { tones } = useTheme()
  const name = nameOf(person)
  // A heart takes the danger tones and sparkles the primary ones. Just the fill is used, as the
  // background behind the white icon.
  const tone = mark === 'heart' ? tones.danger : tones.primary
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      <Touchable
        disabled={disabled}
        onPress={onPress}
        style={{ flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m }}
      >
        <View>
          <Avatar name={name} uri={person?.profile_picture} size={60} />
          <View
            style={{
              position: 'absolute',
              right: -2,
              bottom: -2,
              padding: 4,
              borderRadius: 12,
              borderWidth: 2,
              borderColor: tones.surface,
              backgroundColor: tone.fill,
            }}
          >
            <Icon name={mark} size={12} color="#FFFFFF" />
          </View>
        </View>
        <View style={{ flex: 1, gap: 2 }}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
            <Text variant="strong" style={{ flexShrink: 1 }}>
              {name}
            </Text>
            {sparkles && <Icon name="sparkles" size={16} color={tones.primary.text} />}
          </View>
          <Text variant="small" color="secondary">
            {note}
          </Text>
          {person?.phone_verified && <Badge title="✓ Verified" tone="verified" />}
        </View>
      </Touchable>
      {children}
    </View>
  )
}
