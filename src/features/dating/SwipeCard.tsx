/*
 * Joins what a member's card looks like with how it moves. SwipeFrame does the moving and reports
 * a bare decision, to which this adds the member's id before passing it up. The LIKE and NOPE
 * badges are handed over as ready elements, and the frame sets their opacity during a drag.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, shadow, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { CardFace } from './CardFace'
import type { DatingProfile } from './datingProfiles'
import type { Decision } from './deck'
import { SwipeFrame } from './SwipeFrame'

interface Props {
  profile: DatingProfile
  /** 0 on top, more beneath it; less when it has left the stack. */
  place: number
  /** Why it has left. */
  decision: Decision | undefined
  /** How far it is to the edge of what can be seen. */
  windowWidth: number
  /**
   * Takes the member's id, so one function can serve every card in the stack.
   */
  onDecide: (member: string, decision: Decision) => void
  /**
   * Only the top card can call this: the touchable that covers the face exists at place 0 alone.
   */
  onOpen: (member: string) => void
}

/** A member in the stack. */
export function SwipeCard({ profile, place, decision, windowWidth, onDecide, onOpen }: Props) {
  const member = profile.user_id
  return (
    <SwipeFrame
      place={place}
      decision={decision}
      windowWidth={windowWidth}
      onDecide={decided => onDecide(member, decided)}
      like={<Verdict tone="success" icon="heart" title="LIKE" />}
      pass={<Verdict tone="danger" icon="close" title="NOPE" />}
    >
      <View style={styles.card}>
        <CardFace profile={profile} />
        {place === 0 && (
          <Touchable
            aria-label={`Open ${profile.user?.full_name || 'this member'}'s profile`}
            onPress={() => onOpen(member)}
            style={StyleSheet.absoluteFill}
            activeStyle={styles.pressed}
          />
        )}
      </View>
    </SwipeFrame>
  )
}

/**
 * Both badges take the same spot and tilt and differ only in colour, icon and word.
 */
function Verdict({ tone, icon, title }: { tone: 'success' | 'danger'; icon: IconName; title: string }) {
  const { tones } = useTheme()
  return (
    <View style={[styles.verdict, { backgroundColor: tones[tone].fill }]}>
      <Icon name={icon} size={26} color="#FFFFFF" />
      <Text variant="heading" level={null} color="white">
        {title}
      </Text>
    </View>
  )
}

/**
 * The pressed tint has the same corner radius as the card, since it covers the whole face and
 * would otherwise show square corners.
 */
const styles = StyleSheet.create({
  card: { flex: 1, borderRadius: radius.xl, backgroundColor: '#1B2233', ...shadow.raised },
  pressed: { borderRadius: radius.xl, backgroundColor: '#FFFFFF0A' },
  verdict: {
    position: 'absolute',
    top: '20%',
    left: space.xl,
    transform: [{ rotate: '-12deg' }],
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderRadius: radius.m,
  },
})
