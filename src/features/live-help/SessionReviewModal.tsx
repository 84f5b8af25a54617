/*
 * Collects a star rating with an optional text and stores it as a row in professional_reviews.
 * StarChoice reports a number from 1 to 5 to Review, which holds the whole form and inserts it on
 * submit. The form exists only while the sheet is visible, so "Rate Later" discards what was
 * entered. A failed insert keeps it for another try.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { isDuplicate } from '#/lib/isDuplicate'
import { supabase } from '#/lib/supabase'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { space, TOUCH } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'

const LONGEST = 1000
/**
 * The order is the scale: the index plus one is the stored rating, so "Good" is 3. The names also
 * serve as React keys and must differ. The spoken label says "of 5" literally and has to follow if
 * the length changes.
 */
const ratings = ['Poor', 'Fair', 'Good', 'Very Good', 'Excellent']

interface Props {
  visible: boolean
  onClose: () => void
  sessionId: string
  professionalId: string
  userId: string
  onReviewSubmitted: () => void
}

/** Where a member says how a session was. */
export const SessionReviewModal = (props: Props) => props.visible && <Review {...props} />

function Review({ onClose, sessionId, professionalId, userId, onReviewSubmitted }: Props) {
  // 0 means not rated yet. It keeps the submit button disabled, and as the stars report 1 to 5, no
  // 0 reaches the table. The label looks up ratings[-1] then, and falls back to a blank that holds
  // the line's height.
  const [rating, setRating] = useState(0)
  const [text, setText] = useState('')
  const [isAnonymous, setAnonymous] = useState(false)
  const [isBusy, setBusy] = useState(false)

  const handleSubmit = async () => {
    setBusy(true)
    // supabase hands the error back instead of throwing it, so it must be checked below. A text of
    // nothing but blanks is trimmed to an empty string and stored as null.
    const { error } = await supabase.from('professional_reviews').insert({
      session_id: sessionId,
      professional_id: professionalId,
      user_id: userId,
      rating,
      review_text: text.trim() || null,
      is_anonymous: isAnonymous,
    })
    setBusy(false)
    // One that had arrived before, and only its answer got lost, counts as sent.
    if (error && !isDuplicate(error)) {
      console.warn('Error submitting review:', error)
      return alert('Error', 'Failed to submit review. Please try again.')
    }
    // Reached after a duplicate too, so the parent can stop asking for this review. The sheet is
    // closed before the thanks appear.
    onReviewSubmitted()
    onClose()
    alert('Thank You!', 'Your review has been submitted and is pending moderation.')
  }

  return (
    <Sheet
      visible
      title="Rate Your Session"
      onClose={onClose}
      busy={isBusy}
      footer={
        <>
          <Button title="Rate Later" variant="plain" disabled={isBusy} onPress={onClose} />
          <Button
            title="Submit Review"
            disabled={!rating}
            loading={isBusy}
            onPress={handleSubmit}
            style={styles.grow}
          />
        </>
      }
    >
      <View style={styles.question}>
        <Text variant="strong" align="center">
          How would you rate this session? *
        </Text>
        <StarChoice rating={rating} onChange={setRating} disabled={isBusy} />
        <Text color="secondary">{ratings[rating - 1] ?? ' '}</Text>
      </View>
      <Field
        label="Share your experience (optional)"
        placeholder="Tell us about your experience with this professional..."
        hint={`${text.length}/${LONGEST} characters`}
        lines={6}
        maxLength={LONGEST}
        value={text}
        onChangeText={setText}
        editable={!isBusy}
      />
      <SwitchRow
        title="Submit anonymously"
        subtitle="Your name will not be shown to the professional, but admins can see your identity."
        value={isAnonymous}
        onValueChange={setAnonymous}
        disabled={isBusy}
      />
    </Sheet>
  )
}

interface StarChoiceProps {
  rating: number
  onChange: (rating: number) => void
  disabled: boolean
}

function StarChoice({ rating, onChange, disabled }: StarChoiceProps) {
  const { tones } = useTheme()
  // The star under the finger, or 0. It previews the choice: with a rating of 2, holding the
  // fourth star fills four, and sliding off without a press brings back two. Only onPress changes
  // the rating itself.
  const [pressed, setPressed] = useState(0)
  return (
    <View role="radiogroup" aria-label="Rating" style={styles.stars}>
      {ratings.map((name, index) => {
        const star = index + 1
        return (
          <Touchable
            key={name}
            role="radio"
            aria-label={`${star} of 5: ${name}`}
            aria-checked={star === rating}
            disabled={disabled}
            onPressIn={() => setPressed(star)}
            onPressOut={() => setPressed(0)}
            onPress={() => onChange(star)}
            style={styles.star}
          >
            <Icon
              name={star <= (pressed || rating) ? 'star' : 'star-outline'}
              size={36}
              color={tones.warning.text}
            />
          </Touchable>
        )
      })}
    </View>
  )
}

/**
 * Each star's box is larger than TOUCH and the row has no gap, so a tap between two icons still
 * lands on one of them.
 */
const styles = StyleSheet.create({
  grow: { flex: 1 },
  question: { alignItems: 'center', gap: space.s },
  stars: { flexDirection: 'row' },
  star: { width: TOUCH + space.s, height: TOUCH + space.s, alignItems: 'center', justifyContent: 'center' },
})
