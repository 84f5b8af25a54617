/*
 * Leads a member through choosing a role, checking their account details, describing themselves
 * and adding credentials, then submits it all. The outer component waits for the member and the
 * starting data before it mounts Steps, which copies both into local state. The fields stay there
 * until the last step. Continuing checks the role and the bio; submitting checks the role again,
 * the credentials and the account, then saves changed account details and sends the application.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { reloadOwnProfile } from '#/state/professionals/ownProfile'
import type { ProfessionalRole } from '#/state/professionals/roles'
import { INVALID_PHONE, saveProfile } from '#/state/profiles/profile'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { refreshProofs } from '#/state/verification/refreshProofs'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { goBack } from '#/ui/goBack'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useBackButton } from '#/ui/useBackButton'
import { type Application, submitApplication, useApplicationStart } from './application'
import { AccountStep, CredentialsStep, ProfileStep, RoleStep } from './applicationSteps'
import { StepIndicator } from './StepIndicator'

const TITLE = 'Become a Professional'

/** Where a member applies to help others, or changes what they said of themselves. */
export function BecomeProfessionalScreen() {
  const me = useApp(state => state.currentUser)
  const { data, isError, refetch } = useApplicationStart()
  // Steps reads its starting values only when it mounts, so it must not appear before both are
  // there. Data already held also wins over an error from a later read.
  if (me && data) return <Steps me={me} {...data} />
  return (
    <Screen title={TITLE}>
      {!me ? (
        <EmptyState icon="person-circle-outline" title="Please log in to continue" />
      ) : isError ? (
        <ErrorState title="Failed to load data" onRetry={refetch} />
      ) : (
        <Loading />
      )}
    </Screen>
  )
}

interface Props {
  me: User
  roles: ProfessionalRole[]
  hasProfile: boolean
  /** Staff haven't decided about an earlier application yet. */
  isWaiting: boolean
  start: Application
}

function Steps({ me, roles, hasProfile, isWaiting, start }: Props) {
  const [step, setStep] = useState(0)
  // A copy: a later change of start doesn't overwrite what the member has typed.
  const [form, setForm] = useState(start)
  const [account, setAccount] = useState({ fullName: me.fullName, phoneNumber: me.phoneNumber })
  const [isSubmitting, setSubmitting] = useState(false)
  // Undefined on the first step, which also hides the Back button.
  const back = step > 0 ? () => setStep(step - 1) : undefined
  useBackButton(back)

  // An upload may end after other fields have changed.
  const change = (fields: Partial<Application> | ((before: Application) => Partial<Application>)) =>
    setForm(before => ({ ...before, ...(typeof fields === 'function' ? fields(before) : fields) }))

  // The account step is passed without a check here; its fields are looked at on submitting.
  const handleNext = () => {
    if (step === 0 && !form.role) {
      return alert('Please Select a Role', 'Choose a professional role to continue')
    }
    // Trimmed first, so a bio of spaces counts as empty.
    if (step === 2 && !form.bio.trim()) return alert('Bio Required', 'Please provide a professional bio')
    setStep(step + 1)
  }

  const handleSubmit = async () => {
    if (!form.role) return alert('Error', 'Please select a professional role')
    // One credential or one document is enough, and a role that doesn't require credentials passes
    // with neither.
    if (form.role.requires_credentials && !form.credentials.length && !form.credentialDocuments.length) {
      return alert(
        'Error',
        'This role requires credentials. Please add at least one credential or upload a document.',
      )
    }
    if (!account.fullName.trim()) return alert('Error', 'Please enter your full name')
    // The number may be left empty; one that is given has to normalize.
    if (account.phoneNumber.trim() && !normalizePhoneNumber(account.phoneNumber)) {
      return alert('Error', INVALID_PHONE)
    }
    // Set after the checks, whose early returns would otherwise leave the button loading.
    setSubmitting(true)
    try {
      // The account goes first: if saving it fails, no application is sent. If the application
      // fails afterwards, the saved account details stay saved.
      await saveAccount(me, account)
      await submitApplication(form, hasProfile)
      // Not waited for, so the success message doesn't depend on how the reload ends.
      void reloadOwnProfile()
      alert(
        'Success',
        hasProfile
          ? 'Profile updated and submitted for review'
          : "Application submitted successfully. You will be notified when it's reviewed.",
      )
      goBack()
    } catch (error) {
      console.warn('Error submitting application:', error)
      alert('Error', reasonOf(error, 'Failed to submit application'))
    }
    // Reached after success and failure alike, because the catch doesn't throw again; after a
    // failure the member can press Submit once more with the form as it was.
    setSubmitting(false)
  }

  // The order is tied to the step numbers in handleNext, where 0 is the role and 2 the profile,
  // and to the names given to StepIndicator. Moving a step means changing all three.
  const steps = [
    <RoleStep key="role" roles={roles} role={form.role} onChoose={role => change({ role })} />,
    <AccountStep
      key="account"
      me={me}
      account={account}
      onChange={fields => setAccount({ ...account, ...fields })}
    />,
    <ProfileStep key="profile" form={form} onChange={change} />,
    <CredentialsStep key="credentials" userId={me.id} form={form} onChange={change} />,
  ]
  const isLast = step === steps.length - 1
  return (
    <Screen
      title={TITLE}
      part={step}
      footer={
        <View style={{ flexDirection: 'row', gap: space.m }}>
          {back && (
            <Button title="Back" icon="arrow-back" variant="tinted" disabled={isSubmitting} onPress={back} />
          )}
          <Button
            title={isLast ? 'Submit Application' : 'Continue'}
            trailingIcon="arrow-forward"
            loading={isSubmitting}
            onPress={isLast ? handleSubmit : handleNext}
            style={{ flex: 1, paddingHorizontal: space.s }}
          />
        </View>
      }
    >
      <StepIndicator names={['Role', 'Your Info', 'Profile', 'Credentials']} current={step} />
      {hasProfile && (
        <Text variant="small" color="secondary">
          You already have a professional profile. Staff look at every change before members can find you
          again.
        </Text>
      )}
      {isWaiting && !hasProfile && (
        <Text variant="small" color="secondary">
          Your application is waiting for review. What you submit here takes its place.
        </Text>
      )}
      <Entrance key={step} style={{ gap: space.l }}>
        {steps[step]}
      </Entrance>
    </Screen>
  )
}

/** As the settings do: a changed number has to be proven anew. */
async function saveAccount(me: User, { fullName, phoneNumber }: { fullName: string; phoneNumber: string }) {
  // Spreading false adds nothing, so only fields that differ after trimming get in: 'Ann Lee '
  // against a stored 'Ann Lee' leaves the name out.
  const changes = {
    ...(fullName.trim() !== me.fullName && { fullName: fullName.trim() }),
    ...(phoneNumber.trim() !== me.phoneNumber && { phoneNumber: phoneNumber.trim() }),
  }
  // With nothing changed, neither the save nor the refresh of proofs runs.
  if (!Object.keys(changes).length) return
  await saveProfile(me, changes)
  // Has to follow the save, since it is the saved number that needs proving.
  await refreshProofs()
}
