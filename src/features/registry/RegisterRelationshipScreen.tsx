/*
 * Frames the five registration steps with a title, a progress bar and a footer button. All state
 * and handlers come from useRegistration, and the whole registration is spread into the current
 * step, so the steps share one form and one selection. The Continue button and the forms inside
 * the steps both use handleNext. On the last step the footer changes to the register button, which
 * stays disabled until consent is given.
 */
import type { ReactElement } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Entrance } from '#/ui/Entrance'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { ConsentStep } from './ConsentStep'
import { PartnerStep } from './PartnerStep'
import { PhoneStep } from './PhoneStep'
import { PhotoStep } from './PhotoStep'
import { ReviewSheet } from './ReviewSheet'
import { TypeStep } from './TypeStep'
import { type Registration, STEPS, useRegistration } from './useRegistration'

/**
 * The order here is the order of the steps. The number of entries has to agree with STEPS, which
 * decides when the footer changes and how full the progress bar is.
 */
const steps: { subtitle: string; Content: (registration: Registration) => ReactElement }[] = [
  { subtitle: "Let's start with your partner's information", Content: PartnerStep },
  { subtitle: 'How can we reach your partner?', Content: PhoneStep },
  { subtitle: 'Upload a clear face photo of your partner', Content: PhotoStep },
  { subtitle: 'What type of relationship is this?', Content: TypeStep },
  { subtitle: 'Review and confirm your relationship registration', Content: ConsentStep },
]

/** Puts a relationship into the registry, where it waits for the partner to confirm it. */
export function RegisterRelationshipScreen() {
  const { tones } = useTheme()
  const registration = useRegistration()
  const { step, form, review, consent, isSubmitting } = registration
  // Steps count from 1 and the array from 0, so step 1 reads entry 0. A step without an entry
  // renders nothing; the return comes after the hooks, so their order stays the same on every
  // render.
  const current = steps[step - 1]
  if (!current) return null

  // Used both as the label of the progress bar and as visible text, so the two cannot differ. On
  // step 2 of 5 the bar stands at 0.4.
  const place = `Step ${step} of ${STEPS}`
  return (
    <Screen
      title="Register Relationship"
      backIcon="close"
      onBack={registration.handleBack}
      part={step}
      footer={
        step < STEPS ? (
          <Button title="Continue" onPress={registration.handleNext} />
        ) : (
          <Button
            title="Register Relationship"
            icon="heart"
            loading={isSubmitting}
            disabled={!consent.isGiven}
            onPress={registration.handleRegister}
          />
        )
      }
    >
      <View style={{ gap: space.s }}>
        <Progress value={step / STEPS} label={place} />
        <Text variant="small" color="secondary">
          {place}
        </Text>
      </View>
      <View style={{ alignItems: 'center', gap: space.xs }}>
        <Icon name="heart" size={44} color={tones.danger.fill} />
        <Text variant="title" level={2} align="center">
          Register Your Relationship
        </Text>
        <Text color="secondary" align="center" aria-live="polite">
          {current.subtitle}
        </Text>
      </View>
      <Entrance fade={500} rise={30} style={{ gap: space.l }}>
        <current.Content {...registration} />
      </Entrance>
      <ReviewSheet form={form} selected={registration.selected} {...review} />
    </Screen>
  )
}
