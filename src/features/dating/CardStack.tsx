/*
 * Draws the part of the deck around its top card, with buttons that do what a swipe does. Swipes
 * and buttons both go through `decide`, and Rewind calls stepBack; the deck then comes back in
 * through props with a new `top`. Boost stands apart from this and leaves the deck alone. When
 * `top` has passed the last card, the buttons go and the children appear.
 */
import { router } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { column, radius, shadow, space } from '#/ui/metrics'
import { Touchable } from '#/ui/Touchable'
import { type ToneName, themedStyles, useTheme } from '#/ui/theme'
import { boostDatingProfile, isBoostUsed } from './datingProfiles'
import { type Decision, type Deck, decide, stepBack } from './deck'
import { SwipeCard } from './SwipeCard'

/** On top and beneath it: the next two are drawn with their pictures before they are needed. */
const SHOWN = 3
/** Cards that have just left are still in the air, and come back from there. */
const IN_THE_AIR = 2

/**
 * Kept outside the component, so that the cards get the same function at every render.
 */
const openProfile = (userId: string) => router.push({ pathname: '/dating/user-profile', params: { userId } })

/** `children` stand there once nobody is left on the stack. */
export function CardStack({ deck: { cards, top, decisions }, children }: PropsWithChildren<{ deck: Deck }>) {
  // The height limits the stack to 65% of the window but not below 320: a window 800 high gives
  // 520, and one 400 high gives 320 instead of 260. The width goes to each card.
  const { width, height } = useWindowDimensions()
  // With top 5 the slice runs from 3 up to but not including 8, and the places are -2 to 2: below
  // 0 has left, 0 is on top, above 0 waits. With top 0 nothing has left, and without the max the
  // slice would start at a negative index, counted from the end.
  const first = Math.max(0, top - IN_THE_AIR)
  // Undefined once the last card is decided on. The cards that left last are still in the slice
  // then, so they can finish their flight.
  const current = cards[top]
  // Does nothing on an empty stack. The decision is stored by user id, and the card finds it there
  // under the same id.
  const decideOnTop = (decision: Decision) => current && decide(current.user_id, decision)

  return (
    <View style={styles.room}>
      <View style={[styles.stack, { maxHeight: Math.max(height * 0.65, 320) }]}>
        {cards.slice(first, top + SHOWN).map((profile, index) => (
          <SwipeCard
            key={profile.user_id}
            profile={profile}
            place={first + index - top}
            decision={decisions[profile.user_id]}
            windowWidth={width}
            onDecide={decide}
            onOpen={openProfile}
          />
        ))}
      </View>
      <View style={styles.actions}>
        {current && (
          <>
            <Round icon="arrow-undo" label="Rewind" tone="warning" disabled={top === 0} onPress={stepBack} />
            <Round icon="close" label="Pass" tone="danger" size={58} onPress={() => decideOnTop('pass')} />
            <Round
              icon="star"
              label="Super like"
              tone="primary"
              size={66}
              onPress={() => decideOnTop('super')}
            />
            <Round icon="heart" label="Like" tone="success" size={58} onPress={() => decideOnTop('like')} />
            <Round icon="flash" label="Boost" tone="primary" onPress={boost} />
          </>
        )}
      </View>
      {!current && <View style={styles.end}>{children}</View>}
    </View>
  )
}

/**
 * Asks first whether a boost is already used, so that nobody confirms one they can't have. Then
 * come the question, the request and its outcome. It ends in a message each time, unless the
 * member declines.
 */
async function boost() {
  // When this isn't known, the backend will tell.
  if (await isBoostUsed().catch(() => false)) {
    alert('Boost Active', 'Your profile is already boosted! Boost again in 24 hours.')
    return
  }
  const isWanted = await confirm({
    title: 'Boost Your Profile',
    message: 'Boost your profile for 30 minutes to get 10x more views!',
    yes: 'Boost Now',
  })
  if (!isWanted) return
  try {
    await boostDatingProfile()
    alert('Boost Activated!', 'Your profile is now boosted for 30 minutes. Get ready for more matches!')
  } catch (error) {
    // Shows the reason taken from the error, or the fallback text; a refusal that the check above
    // missed comes out here.
    alert('Error', reasonOf(error, 'Failed to activate boost'))
  }
}

interface RoundProps {
  icon: IconName
  label: string
  tone: ToneName
  size?: number
  disabled?: boolean
  onPress: () => void
}

/**
 * The icon grows with the button, at 0.46 of its size: about 22 in the standard 48 and about 30 in
 * the 66 of Super like. `tone` colours the icon, and the background while the button is pressed.
 */
function Round({ icon, label, tone, size = 48, disabled, onPress }: RoundProps) {
  const { tones } = useTheme()
  const looks = useStyles()
  return (
    <Touchable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={[looks.round, { width: size, height: size }]}
      activeStyle={{ backgroundColor: tones[tone].tint }}
    >
      <Icon name={icon} size={size * 0.46} color={tones[tone].text} />
    </Touchable>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  round: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    ...shadow.card,
  },
}))

/**
 * `actions` keeps room for the largest button, 66, and its padding even when it is empty. Without
 * that the stack would change its height at the moment the last card flies off. `end` covers the
 * whole room, and lies beneath the stack.
 */
const styles = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: space.l },
  // Above what comes after the last card, which flies away over it.
  stack: { flex: 1, width: '100%', maxWidth: column.narrow, zIndex: 1, pointerEvents: 'box-none' },
  end: { position: 'absolute', inset: 0 },
  actions: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    minHeight: 66 + 2 * space.m,
    paddingVertical: space.m,
  },
})
