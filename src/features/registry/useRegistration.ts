/*
 * Holds the state of the registration wizard and hands the steps one object of values and
 * handlers. Entries gather in the form through change. handleNext checks the current step before
 * moving on, and from step 4 it opens the review, whose accept leads to the last step. There
 * handleRegister asks once more, and submitRelationship creates the relationship first and stores
 * the consent second.
 */
import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { SearchResult } from '#/state/search/searchResults'
import { useApp } from '#/state/store'
import { goBack } from '#/ui/goBack'
import { useBackButton } from '#/ui/useBackButton'
import { emptyForm, type FormChange, finishedBirth } from './registrationForm'
import { saveRelationshipConsent, useConsentDocument } from './relationshipConsent'

/**
 * The number of the last step, which is reached through the review's accept.
 */
export const STEPS = 5

/** The wizard's entries and its way through the steps. Nothing is stored before the last. */
export function useRegistration() {
  const navigation = useNavigation()
  const createRelationship = useApp(state => state.createRelationship)
  const { data: consentDocument } = useConsentDocument()
  const [step, setStep] = useState(1)
  const [form, setForm] = useState(emptyForm)
  const [selected, setSelected] = useState<SearchResult | null>(null)
  // The numbers of the steps whose tip is open, so a tip is still open when the member comes back
  // to its step.
  const [openTips, setOpenTips] = useState<number[]>([])
  const [isReviewing, setReviewing] = useState(false)
  const [hasConsent, setConsent] = useState(false)
  const [isSubmitting, setSubmitting] = useState(false)

  // A member is asked without one. Of somebody without an account the search told it only to whoever knew it.
  const needsPhone = !selected?.id && !selected?.phoneNumber

  // Merges into the latest state and not into the form of this render, so two changes made in the
  // same event don't undo each other.
  const change = (entries: FormChange) => setForm(before => ({ ...before, ...entries }))

  // Replaces all three entries together. Passing null clears them, so a name typed afterwards
  // can't keep the id or phone number of the person chosen before.
  const selectPartner = (person: SearchResult | null) => {
    setSelected(person)
    change({
      partnerName: person?.fullName ?? '',
      partnerPhone: person?.phoneNumber ?? '',
      partnerUserId: person?.id ?? '',
    })
  }

  /** What still holds the member back on a step, as an alert's title and message. */
  const missing = (): [string, string] | undefined => {
    if (step === 1 && !selected && !form.partnerName.trim()) {
      return [
        'Partner Name Required',
        'Please search and select your partner from the list, or enter their full name manually.',
      ]
    }
    if (step === 2 && needsPhone && !form.partnerPhone.trim()) {
      return [
        'Phone Number Required',
        "Please enter your partner's phone number. This helps us verify the relationship and notify your partner.",
      ]
    }
    if (step === 3 && !form.partnerFacePhoto) {
      return [
        'Face Photo Required',
        'A clear face photo of your partner is required for verification. This helps prevent false relationship registrations.',
      ]
    }
  }

  // Steps without a rule in missing pass freely. A name or phone number made only of spaces counts
  // as missing.
  const handleNext = () => {
    const lack = missing()
    if (lack) return alert(...lack)
    // The year is tidied on leaving this step because typing has to let a beginning such as "19"
    // stand. "19" is dropped here, "1990" stays.
    if (step === 3) change(finishedBirth(form))
    if (step === 4) setReviewing(true)
    else setStep(step + 1)
  }

  // Undefined on the first step, where handleBack falls through to goBack and leaves the wizard.
  // On later steps the same function serves both handleBack and useBackButton.
  const toLastStep = step > 1 ? () => setStep(step - 1) : undefined
  const handleBack = toLastStep ?? goBack
  useBackButton(toLastStep)

  // The member may have left before the answer came.
  const leave = () => {
    // Runs when the alert's OK is pressed. Without the check, goBack would take the member off
    // whatever screen they had moved to in the meantime.
    if (navigation.isFocused()) goBack()
  }

  const submitRelationship = async () => {
    setSubmitting(true)
    try {
      // Optional entries left empty are passed as undefined: Number('') is 0, and 0 || undefined
      // gives undefined. A month of "07" is passed as 7.
      const relationship = await createRelationship(
        form.partnerName,
        form.partnerPhone,
        form.type,
        form.partnerUserId || undefined,
        form.partnerFacePhoto,
        Number(form.partnerDateOfBirthMonth) || undefined,
        Number(form.partnerDateOfBirthYear) || undefined,
        form.partnerCity || undefined,
      )
      // An empty result is turned into an error so that it ends in the same alert as a call that
      // throws.
      if (!relationship) throw new Error()
      if (consentDocument) await saveRelationshipConsent(relationship.userId, consentDocument)
      alert(
        'Success!',
        'Your relationship has been registered. Your partner will receive a notification to confirm.',
        [{ text: 'OK', onPress: leave }],
      )
    } catch (error) {
      alert('Registration Failed', reasonOf(error, 'Failed to register relationship. Please try again.'))
    }
    // Reached after success and failure alike, since the catch doesn't throw again; after a
    // failure the member can try once more with the entries intact.
    setSubmitting(false)
  }

  const handleRegister = async () => {
    const isSure = await confirm({
      title: 'Confirm Registration',
      message:
        'Are you sure you want to register this relationship? Your partner will receive a notification to confirm.',
      yes: 'Register',
    })
    if (isSure) await submitRelationship()
  }

  const isTipOpen = openTips.includes(step)
  const toggleTip = () =>
    setOpenTips(isTipOpen ? openTips.filter(open => open !== step) : [...openTips, step])

  return {
    step,
    tip: { isOpen: isTipOpen, onToggle: toggleTip },
    form,
    change,
    selected,
    selectPartner,
    needsPhone,
    handleNext,
    handleBack,
    review: {
      isOpen: isReviewing,
      edit: () => setReviewing(false),
      accept: () => {
        setReviewing(false)
        setStep(STEPS)
      },
    },
    consent: { document: consentDocument, isGiven: hasConsent, give: setConsent },
    isSubmitting,
    handleRegister,
  }
}

/**
 * Derived from the hook, so a step such as TypeStep is checked against whatever the hook returns.
 */
export type Registration = ReturnType<typeof useRegistration>
