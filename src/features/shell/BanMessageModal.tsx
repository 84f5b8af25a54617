/*
 * Tells a member what they are barred from and why, and lets them appeal. On opening, a query
 * looks for an appeal that is still undecided; until it answers, neither form nor notice is shown,
 * then one of the two. Sending inserts a pending appeal, and a local flag takes over from the
 * query's older answer to show the notice. While sending, the field, the buttons and closing are
 * all locked, so the result always meets an open dialog.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import type { Restriction } from '#/state/moderation/restriction'
import { Button } from '#/ui/Button'
import { DialogCard } from '#/ui/DialogCard'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Overlay } from '#/ui/Overlay'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'

/**
 * Words for the title, by the restricted feature: 'reel_comments' gives "Access Restricted:
 * Commenting on Reels". A feature without an entry reads "This Feature", so a new one still works
 * before it is named here.
 */
const featureLabels = new Map([
  ['posts', 'Creating Posts'],
  ['comments', 'Commenting'],
  ['messages', 'Sending Messages'],
  ['reels', 'Creating Reels'],
  ['reel_comments', 'Commenting on Reels'],
])

/**
 * The kind 'unconfirmed' is ruled out by type, since the dialog has no words for it and would send
 * it on as the type of an appeal. The reason comes in separately as banReason and has to be a
 * text.
 */
interface Props extends Omit<Restriction, 'reason' | 'restrictionType'> {
  restrictionType: Exclude<Restriction['restrictionType'], 'unconfirmed'>
  visible: boolean
  onClose: () => void
  banReason: string
  userId: string
}

/** Whether an appeal of the member against this restriction waits for its decision. */
const useIsAppealing = (userId: string, feature: string, enabled: boolean) =>
  useQuery({
    queryKey: ['waiting appeal', userId, feature],
    // Asks for the number alone: with head set, no rows are sent. Zero or a missing count means
    // that no appeal waits. As nothing is kept in the cache, each opening asks again and notices
    // an appeal that has been decided since.
    queryFn: async () => {
      const { count } = await supabase
        .from('ban_appeals')
        .select('id', { count: 'exact', head: true })
        .eq('user_id', userId)
        .eq('restricted_feature', feature)
        .in('status', ['pending', 'under_review'])
        .throwOnError()
      return Boolean(count)
    },
    enabled,
    staleTime: 0,
    gcTime: 0,
  })

/** Says what a member may not do and why, and takes their appeal. */
export function BanMessageModal({
  visible,
  onClose,
  banReason,
  restrictionType,
  restrictedFeature = '',
  restrictionId,
  userId,
}: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const [appeal, setAppeal] = useState('')
  const [submitting, setSubmitting] = useState(false)
  const [submitted, setSubmitted] = useState(false)
  // Enabled only while visible, so a hidden dialog asks nothing. It has to stand before the early
  // return below, as hooks must run in the same order on every render.
  const waiting = useIsAppealing(userId, restrictedFeature || 'all', visible)
  if (!visible) return null

  const title =
    restrictionType === 'full_ban'
      ? 'Account Suspended'
      : `Access Restricted: ${featureLabels.get(restrictedFeature) ?? 'This Feature'}`

  const close = () => {
    // Covers every way of closing, including those of the overlay, which has no disabled state
    // here. Once closing is allowed, the draft and the flag are cleared, because returning null
    // while hidden doesn't reset the state.
    if (submitting) return
    setAppeal('')
    setSubmitted(false)
    onClose()
  }

  const submit = async () => {
    // An appeal of spaces alone counts as empty, and the trimmed text is what gets stored. The
    // button is disabled for it as well.
    const reason = appeal.trim()
    if (!reason) return alert('Error', 'Please provide a reason for your appeal')
    // From here until the answer the button is disabled, which keeps a second press from inserting
    // the same appeal twice.
    setSubmitting(true)
    const { error } = await supabase.from('ban_appeals').insert({
      user_id: userId,
      restriction_id: restrictionId ?? null,
      appeal_type: restrictionType,
      restricted_feature: restrictedFeature || null,
      reason,
      status: 'pending',
    })
    // Unlocks before looking at the error. After a failure the text is still in the field, so the
    // member can send it again without retyping.
    setSubmitting(false)
    if (error) {
      console.error('Failed to submit appeal:', error.message)
      // The code of what the backend explains: there is an appeal already, or nothing left to appeal.
      const isExplained = error.code === '22023'
      // Only for that one code is the backend's own message shown to the member; any other goes to
      // the console, and the member reads a general sentence.
      return alert('Error', isExplained ? error.message : 'Failed to submit appeal. Please try again later.')
    }
    // The query isn't asked again after sending and still says that no appeal waits, so without
    // this flag the empty form would return.
    setSubmitted(true)
    setAppeal('')
    alert(
      'Appeal Submitted',
      'Your appeal has been submitted successfully. Our team will review it and get back to you soon.',
      [{ text: 'OK', onPress: onClose }],
    )
  }

  return (
    <Overlay label={title} urgent onClose={close}>
      <DialogCard>
        <View style={styles.head}>
          <Icon name="alert-circle" size={26} color={tones.danger.text} />
          <Text variant="heading" style={styles.title}>
            {title}
          </Text>
          <IconButton icon="close" label="Close" onPress={close} disabled={submitting} />
        </View>
        <View style={styles.reason}>
          <Text>{banReason}</Text>
        </View>

        {waiting.isPending ? null : submitted || waiting.data ? (
          <Text color="secondary">
            Your appeal has been submitted. We'll review it and notify you of the decision.
          </Text>
        ) : (
          <View style={styles.form}>
            <View style={styles.formHead}>
              <Icon name="shield-outline" size={20} color={tones.primary.text} />
              <Text variant="strong" level={3}>
                Submit an Appeal
              </Text>
            </View>
            <Text variant="small" color="secondary">
              If you believe this restriction was applied in error, you can submit an appeal. Our moderation
              team will review your case and respond within 24-48 hours.
            </Text>
            <Field
              label="Your appeal"
              hideLabel
              placeholder="Please explain why you believe this restriction should be removed..."
              lines={6}
              value={appeal}
              onChangeText={setAppeal}
              editable={!submitting}
            />
            <Button
              title={submitting ? 'Submitting...' : 'Submit Appeal'}
              icon="send"
              onPress={submit}
              disabled={submitting || !appeal.trim()}
            />
          </View>
        )}
        <Button title="Close" variant="tinted" tone="neutral" onPress={close} disabled={submitting} />
      </DialogCard>
    </Overlay>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m, marginRight: -space.m },
  title: { flex: 1 },
  reason: {
    padding: space.m,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: tones.danger.text,
    backgroundColor: tones.danger.tint,
  },
  form: { gap: space.m, paddingTop: space.l, borderTopWidth: 1, borderTopColor: colors.border.light },
  formHead: { flexDirection: 'row', alignItems: 'center', gap: space.s },
}))
