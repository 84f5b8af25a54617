/*
 * Celebrates a match with animated hearts and portraits, and sends a first message, typed or
 * picked from four emoji. Both ways run through one send function, which closes the modal on
 * success and keeps it open with the typed text on failure. One hook owns the four animated values
 * that move all but the rising hearts, and a small helper turns their progress into positions,
 * angles and sizes. MatchGreeting imports the component lazily, which is why it is the default
 * export.
 */
import { useEffect, useState } from 'react'
import { AccessibilityInfo, Animated, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { useRepeatableId } from '#/lib/useRepeatableId'
import { alertFailure } from '#/state/alertFailure'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { gradient } from '#/ui/gradient'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { column, radius, space } from '#/ui/metrics'
import { nativeDriver } from '#/ui/nativeDriver'
import { Overlay } from '#/ui/Overlay'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useInsets } from '#/ui/useInsets'
import { sendFirstMessage } from './firstMessage'
import { RisingHearts } from './RisingHearts'

/**
 * The text is both the message sent and the React key, so no two entries may share it. The label
 * is what a screen reader says.
 */
const quickReactions = [
  { text: '👋', label: 'Send a wave' },
  { text: '😉', label: 'Send a wink' },
  { text: '❤️', label: 'Send a heart' },
  { text: '😍', label: 'Send heart eyes' },
]

/**
 * Width and height of a portrait with its white rim: 136 less 5 of padding on either side leaves
 * 126 for the picture.
 */
const PHOTO = 136
/** Room for the buttons in the corner, and as much below. */
const CORNER = 64

interface Props {
  matchedUserId: string
  matchedUserName: string
  matchedUserPhoto: string | null | undefined
  currentUserPhoto: string | null | undefined
  onClose: () => void
}

/** Greets a new match over the whole screen, and lets the member write to them at once. */
export default function MatchCelebrationModal({
  matchedUserId,
  matchedUserName,
  matchedUserPhoto,
  currentUserPhoto,
  onClose,
}: Props) {
  const insets = useInsets()
  const { height } = useWindowDimensions()
  const [text, setText] = useState('')
  // One flag for both ways of sending: while it is set, the field can't be edited and neither the
  // emoji nor the button can be pressed.
  const [isSending, setSending] = useState(false)
  const idFor = useRepeatableId()

  const { entrance, opacity, heart, wobble } = useCelebration()
  const fade = { opacity }

  const send = async (message: string) => {
    // The form can also be submitted from the keyboard, so a running send and an empty message are
    // refused here too, not just by disabled buttons.
    if (isSending || !message) return
    setSending(true)
    try {
      await sendFirstMessage(matchedUserId, message, idFor(message))
      onClose()
    } catch (error) {
      console.warn('The first message was not sent:', (error as Error).message)
      // Lifted before the alert is awaited, so the controls don't stay locked for as long as the
      // alert is open.
      setSending(false)
      await alertFailure(reasonOf(error, 'Failed to send message'))
    }
  }
  const sendTyped = () => send(text.trim())
  // Spaces alone don't count as a message, which matches the trimming in sendTyped.
  const isReady = text.trim() !== ''

  // Later siblings lie on top: rising hearts, large heart, scrolling content, then the corner with
  // the close button, which must come last to stay pressable above the scroll view. The large
  // heart reaches at most 0.3 opacity, and tilts from -5 to 5 degrees as wobble goes from 0 to 1.
  // The small heart multiplies its arrival by its beat: at heart 1 and wobble 0.5 its scale is
  // 1.06. The initial is taken by spreading the name, so a leading emoji isn't cut into half a
  // character; an empty name gives no letter.
  return (
    <Overlay label="It's a match" onClose={onClose}>
      <View style={styles.ground}>
        <RisingHearts />
        <Animated.View
          aria-hidden
          style={[
            styles.largeHeart,
            {
              top: height * 0.1,
              opacity: Animated.multiply(opacity, 0.3),
              transform: [{ scale: heart }, { rotate: between(wobble, '-5deg', '5deg') }],
            },
          ]}
        >
          <Icon name="heart" size={300} color="#5CE29A" />
        </Animated.View>
        <ScrollView
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[
            styles.content,
            { paddingTop: insets.top + CORNER, paddingBottom: insets.bottom + CORNER },
          ]}
        >
          <View style={styles.photos}>
            <Portrait side={-1} entrance={entrance} uri={currentUserPhoto} name="You" letters="You" />
            <Portrait
              side={1}
              entrance={entrance}
              uri={matchedUserPhoto}
              name={matchedUserName}
              letters={[...matchedUserName][0]?.toUpperCase() ?? ''}
            />
            <Animated.View
              style={[
                styles.heart,
                { transform: [{ scale: Animated.multiply(heart, between(wobble, 1, 1.12)) }] },
              ]}
            >
              <Icon name="heart" size={30} color="#0B7A43" />
            </Animated.View>
          </View>
          <Animated.View style={[styles.title, fade, { transform: [{ scale: entrance }] }]}>
            <Text variant="strong" color="white" style={styles.its}>
              IT'S A
            </Text>
            <Text variant="display" level={1} color="white" style={styles.match}>
              Match
            </Text>
            <Text color="white" align="center">
              You matched with {matchedUserName}
            </Text>
          </Animated.View>
          <Animated.View
            style={[styles.below, fade, { transform: [{ translateY: between(entrance, 50, 0) }] }]}
          >
            <Form onSubmit={sendTyped}>
              <View style={styles.message}>
                <Field
                  label="First message"
                  hideLabel
                  placeholder="Say something nice"
                  value={text}
                  onChangeText={setText}
                  editable={!isSending}
                  style={styles.field}
                />
                <Button
                  title="SEND"
                  // Faded, dark letters couldn't be read on the green.
                  variant={isReady ? 'white' : 'glass'}
                  submit
                  loading={isSending}
                  disabled={!isReady}
                  style={!isReady && styles.notReady}
                />
              </View>
            </Form>
            <View style={styles.reactions}>
              {quickReactions.map(reaction => (
                <Touchable
                  key={reaction.text}
                  aria-label={reaction.label}
                  disabled={isSending}
                  onPress={() => send(reaction.text)}
                  style={styles.reaction}
                  activeStyle={styles.reactionActive}
                >
                  <Text style={styles.emoji}>{reaction.text}</Text>
                </Touchable>
              ))}
            </View>
          </Animated.View>
        </ScrollView>
        <View style={[styles.corner, { top: insets.top + space.m }]}>
          <Icon name="sparkles" size={26} color="#FFFFFF" />
          <Icon name="sparkles" size={18} color="#FFFFFF" />
          <IconButton icon="close" label="Close" color="#FFFFFF" onPress={onClose} style={styles.close} />
        </View>
      </View>
    </Overlay>
  )
}

/**
 * Progress beyond 1 isn't clamped, so a spring that overshoots carries on past its goal: from 50
 * to 0, progress 0.5 gives 25 and 1.1 gives -5. The cast is there because TypeScript doesn't see
 * that both ends are of one kind, numbers or strings.
 */
const between = <Value extends number | string>(progress: Animated.Value, from: Value, to: Value) =>
  progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] as number[] | string[] })

/** Everything comes in once, then the heart goes on beating. */
function useCelebration() {
  // Made once by the state initialiser and never replaced, so renders caused by typing neither
  // reset the values nor run the effect again.
  const [values] = useState(() => ({
    entrance: new Animated.Value(0),
    opacity: new Animated.Value(0),
    heart: new Animated.Value(0),
    wobble: new Animated.Value(0),
  }))

  useEffect(() => {
    const { entrance, opacity, heart, wobble } = values
    // The values drive only opacity and transforms, which the native driver can animate. A layout
    // property such as height would not work with it.
    const shared = { useNativeDriver: nativeDriver }
    // Half a beat: one second up or one second back, so a full beat takes two.
    const swing = (toValue: number) => Animated.timing(wobble, { ...shared, toValue, duration: 1000 })
    // Three tracks start together. Portraits and title spring in, the fade takes 400 ms, and the
    // heart waits 200 ms before its own spring. The loop is last in the sequence, so the beating
    // begins only when that spring has settled; as it has no end, the whole animation never
    // finishes by itself.
    const celebration = Animated.parallel([
      Animated.spring(entrance, { ...shared, toValue: 1, tension: 50, friction: 7 }),
      Animated.timing(opacity, { ...shared, toValue: 1, duration: 400 }),
      Animated.sequence([
        Animated.delay(200),
        Animated.spring(heart, { ...shared, toValue: 1, tension: 30, friction: 5 }),
        Animated.loop(Animated.sequence([swing(1), swing(0)])),
      ]),
    ])
    celebration.start()
    // The answer arrives after the start, so the running animation is stopped and the three
    // arrival values jump to their ends. Without the jump, the content could stay half faded or
    // out of place. Wobble isn't set, as each of its values is a valid resting pose.
    AccessibilityInfo.isReduceMotionEnabled().then(reduced => {
      if (!reduced) return
      celebration.stop()
      for (const value of [entrance, opacity, heart]) value.setValue(1)
    })
    // Needed because the loop would otherwise go on after the modal has closed.
    return () => celebration.stop()
  }, [values])

  return values
}

interface PortraitProps {
  /** From which side it comes. */
  side: 1 | -1
  entrance: Animated.Value
  uri: string | null | undefined
  name: string
  /** Where there is no photo. */
  letters: string
}

function Portrait({ side, entrance, uri, name, letters }: PortraitProps) {
  // The side's sign mirrors the movement: -1 goes from 220 to the left and -46 degrees to its
  // place at -6 degrees, and 1 does the reverse.
  const arrival = {
    transform: [
      { translateX: between(entrance, side * 220, 0) },
      { rotate: between(entrance, `${side * 46}deg`, `${side * 6}deg`) },
    ],
  }
  // A missing or empty address falls back to the letters, in a circle of the same size.
  return (
    <Animated.View style={[styles.portrait, side === 1 && styles.second, arrival]}>
      {uri ? (
        <Photo uri={uri} label={name} style={styles.photo} />
      ) : (
        <View style={[styles.photo, styles.letters]}>
          <Text variant="title" level={null} style={styles.letter}>
            {letters}
          </Text>
        </View>
      )}
    </Animated.View>
  )
}

/**
 * The second portrait overlaps the first by 18, so the pair is 136 + 136 - 18 = 254 wide. The
 * small heart is positioned absolutely without a left or right, so the row's centring places it in
 * the middle, hanging 14 below the portraits. A change to PHOTO or to the overlap keeps it there.
 */
const styles = StyleSheet.create({
  ground: {
    width: '100%',
    height: '100%',
    backgroundColor: '#0B6B3C',
    ...gradient('135deg, #15A35D 0%, #0B6B3C 45%, #075231 60%, #15A35D 100%'),
  },
  largeHeart: {
    position: 'absolute',
    alignSelf: 'center',
    fontSize: 260,
    lineHeight: 320,
    pointerEvents: 'none',
  },
  content: {
    flexGrow: 1,
    width: '100%',
    maxWidth: column.narrow,
    alignSelf: 'center',
    justifyContent: 'center',
    gap: space.xxl,
    paddingHorizontal: space.xl,
  },
  photos: { flexDirection: 'row', justifyContent: 'center', alignItems: 'center' },
  portrait: {
    width: PHOTO,
    height: PHOTO,
    padding: 5,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    boxShadow: '0 12px 32px rgba(0, 0, 0, 0.28)',
  },
  second: { marginLeft: -18 },
  photo: { width: '100%', height: '100%', borderRadius: radius.round },
  letters: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#DDF3E6' },
  letter: { color: '#075231' },
  heart: {
    position: 'absolute',
    bottom: -14,
    width: 54,
    height: 54,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF',
    boxShadow: '0 6px 18px rgba(0, 0, 0, 0.25)',
  },
  title: { alignItems: 'center' },
  its: { letterSpacing: 6 },
  match: { fontSize: 72, lineHeight: 84 },
  below: { gap: space.l },
  message: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  field: { flex: 1 },
  notReady: { opacity: 1 },
  reactions: { flexDirection: 'row', justifyContent: 'center', gap: space.l },
  reaction: {
    width: 60,
    height: 60,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF2E',
  },
  reactionActive: { backgroundColor: '#FFFFFF57', transform: [{ scale: 1.08 }] },
  emoji: { fontSize: 28, lineHeight: 36 },
  corner: { position: 'absolute', right: space.m, flexDirection: 'row', alignItems: 'center', gap: space.s },
  close: { backgroundColor: '#FFFFFF2E' },
})
