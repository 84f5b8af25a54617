/*
 * Opens the ad wizard for an ad, a post, a reel or nothing, and leads through its four steps to
 * submitAd. The screen reads the starting draft first and mounts the wizard only when it is there,
 * because the wizard copies it into its own state once. From then on the steps send partial
 * changes to that one draft. Moving forward passes the current step's check, and the last step
 * saves instead of advancing.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { newId } from '#/lib/newId'
import { decimalNumber } from '#/lib/numbers'
import type { Advertisement } from '#/state/records'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { ErrorState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { goBack } from '#/ui/goBack'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Progress } from '#/ui/Progress'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useBackButton } from '#/ui/useBackButton'
import { type AdDraft, STEPS, wrongIn } from './adDraft'
import { difference } from './adFigures'
import { newSubmission, type Subject, submitAd, useStart } from './adToPromote'
import { PaymentStep, ReviewCard } from './PaymentStep'
import { useOfferedMethods } from './payments'
import { AudienceStep, BudgetStep, CreativeStep } from './promoteSteps'

/** Where members make advertisements: of a post or reel, from nothing, or anew of one they have. */
export function PromoteScreen() {
  const { adId, postId, reelId } = useLocalSearchParams<Record<keyof Subject, string>>()
  // Keeps a single id even if the route carries several, in the order ad, post, reel: with both
  // adId and postId it is { adId }. The title and the wizard's key follow the same order.
  const subject: Subject = adId ? { adId } : postId ? { postId } : reelId ? { reelId } : {}
  const title = adId ? 'Edit Promotion' : postId || reelId ? 'Boost' : 'Create Ad'
  // One id for as long as the screen is mounted. It is part of the query's key, so opening the
  // same ad again reads it afresh instead of finding an earlier draft.
  const [opening] = useState(newId)
  const { data, isError, refetch } = useStart(subject, opening)
  // Another ad, post or reel is another form.
  if (data) return <Wizard key={adId ?? postId ?? reelId} title={title} subject={subject} {...data} />
  // With no id the draft is made without asking the backend, so a failure here concerns an ad, a
  // post or a reel.
  return (
    <Screen title={title}>
      {isError ? (
        <ErrorState
          title={adId ? 'Your ad did not load' : `The ${postId ? 'post' : 'reel'} did not load`}
          onRetry={refetch}
        />
      ) : (
        <Loading />
      )}
    </Screen>
  )
}

interface Props {
  title: string
  subject: Subject
  draft: AdDraft
  /**
   * There only when an existing ad is edited; submitAd updates when it is given and creates when
   * it is not.
   */
  stored?: Advertisement
}

function Wizard({ title, subject, draft: start, stored }: Props) {
  // The start only seeds the state: a later value of the prop would not reach the draft. The prop
  // itself stays the unedited state that the proof is compared with.
  const [draft, setDraft] = useState(start)
  const [step, setStep] = useState(1)
  const [isSaving, setSaving] = useState(false)
  // Kept in state so that a second try after a failure sends the same ids, not fresh ones.
  const [ids] = useState(newSubmission)
  const isAdmin = useApp(state => /admin/.test(state.currentUser?.role ?? ''))
  const methods = useOfferedMethods()
  // With "bank" and "card" offered, an undefined choice gives "bank", "card" gives "card", and
  // null or an id no longer offered gives no method.
  const method = methods.data?.find(
    ({ id }, index) => (draft.methodId === undefined && index === 0) || id === draft.methodId,
  )
  const isBoost = Boolean(subject.postId || subject.reelId)

  // Paid up to 20 and raised to 50 owes 30. A lowered budget, or an ad never paid for, owes 0.
  const owes = difference(decimalNumber(draft.totalBudget), stored?.paidBudget)

  // Builds on the latest draft, not the one of this render: a proof upload reports back late and
  // must not undo what was typed meanwhile.
  const change = (fields: Partial<AdDraft>) => setDraft(before => ({ ...before, ...fields }))
  // Undefined on the first step and during a save, so neither the button nor useBackButton can
  // change the step while the ad is being submitted.
  const back = step > 1 && !isSaving ? () => setStep(step - 1) : undefined
  useBackButton(back)

  const save = async () => {
    const { currentUser: me } = useApp.getState()
    if (!me) return alert('Login required', 'Please sign in to promote content.')
    // handleNext has already refused a missing method with a message; this narrows the type for
    // submitAd.
    if (!method) return
    setSaving(true)
    try {
      // Throws if either the ad or its payment fails. The wizard then stays open with its draft,
      // ready for another try.
      await submitAd({ me, subject, draft, method, stored, ids })
      alert('Submitted', 'Your ad payment was submitted for review.')
      goBack()
    } catch (error) {
      console.warn('Failed to submit ad:', error)
      alert('Error', reasonOf(error, 'Failed to save ad'))
    }
    setSaving(false)
  }

  const handleNext = () => {
    // The first method is shown as selected while the draft's methodId is still undefined. Without
    // filling it in, the last step would ask for a method that is visibly chosen.
    const chosen = { ...draft, methodId: method?.id }
    const wrong = wrongIn(step, chosen, isBoost)
    if (wrong) return alert(...wrong)
    // An edited ad opens with its old proof, which satisfies wrongIn. For a paid ad whose budget
    // rose, only a proof other than the starting one counts.
    if (step === STEPS && owes > 0 && stored?.billingStatus === 'paid' && draft.proof === start.proof) {
      return alert('Payment proof', 'Upload proof that you paid the difference.')
    }
    if (step < STEPS) setStep(step + 1)
    else void save()
  }

  const fields = { draft, onChange: change }
  const rests = stored?.status === 'approved' && !isAdmin
  // The step is the key of its content, so changing steps mounts it anew. What has to outlast a
  // step belongs in the draft.
  return (
    <Screen
      title={title}
      part={step}
      footer={
        <View style={{ flexDirection: 'row', gap: space.m }}>
          {step > 1 && (
            <Button title="Back" icon="arrow-back" variant="tinted" disabled={isSaving} onPress={back} />
          )}
          <Button
            title={step < STEPS ? 'Next' : subject.adId ? 'Update' : 'Submit for Review'}
            loading={isSaving}
            onPress={handleNext}
            style={{ flex: 1 }}
          />
        </View>
      }
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <View style={{ flex: 1 }}>
          <Progress value={step / STEPS} label={`Step ${step} of ${STEPS}`} />
        </View>
        <Text variant="label" color="secondary">
          {`${step}/${STEPS}`}
        </Text>
      </View>
      {rests && (
        <Notice tone="warning" title="This ad is approved">
          After a change it rests until it is approved again.
        </Notice>
      )}
      {isBoost && !draft.imageUrl && (
        <Notice tone="warning" title="This can't be advertised as it is">
          An ad needs a photo or a video. Please don't pay for this one.
        </Notice>
      )}
      <Entrance key={step} style={{ gap: space.l }}>
        {step === 1 && <CreativeStep {...fields} isBoost={isBoost} />}
        {step === 2 && <AudienceStep {...fields} />}
        {step === 3 && <BudgetStep {...fields} />}
        {step === 4 && (
          <>
            {owes > 0 && (
              <Notice title={`Please pay $${owes.toFixed(2)}`}>
                {`You paid for a budget of $${stored?.paidBudget}. Pay the difference and upload its proof.`}
              </Notice>
            )}
            <PaymentStep {...fields} methods={methods} method={method} />
            <ReviewCard draft={draft} method={method} />
          </>
        )}
      </Entrance>
    </Screen>
  )
}
