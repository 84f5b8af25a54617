/*
 * Shows a five-step wizard once there is a user id and a ready session; until then a spinner or a
 * request to log in takes its place. The wizard itself holds just the position. The answers, the
 * saving flag and the final action come from useOnboarding, so an answer isn't lost when its step
 * gives way to another. Each render builds the steps afresh from the current answers and draws the
 * one at the position. The footer of the last step calls handleComplete, and its button waits for
 * consent.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Progress } from '#/ui/Progress'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { useBackButton } from '#/ui/useBackButton'
import { Consent, HowTheAssistantWorks, Location, Professionals, Welcome } from './onboardingSteps'
import { useOnboarding, useOnboardingUserId } from './useOnboarding'

/** Welcomes a member: what the assistant and the professionals do, where the member lives, and their consent. */
export function OnboardingScreen() {
  const { userId, isSessionReady } = useOnboardingUserId()
  // Wizard is a component of its own, so its state and useOnboarding start only when both
  // conditions hold. A ready session without a user id falls through to the log-in request, an
  // unready one to the spinner.
  if (userId && isSessionReady) return <Wizard />
  return (
    <Screen title="Welcome to Tethervow" bare width="narrow">
      {isSessionReady ? (
        <EmptyState
          icon="person-circle-outline"
          title="Please log in to continue"
          action={<Button title="Go to sign in" onPress={() => router.replace('/auth?mode=signin')} />}
        />
      ) : (
        <View style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.l }}>
          <Spinner size="large" />
          <Text variant="heading">Loading...</Text>
        </View>
      )}
    </Screen>
  )
}

interface Step {
  icon: IconName
  title: string
  content: ReactNode
}

function Wizard() {
  const [index, setIndex] = useState(0)
  const { location, setLocation, consent, setConsent, saving, handleComplete } = useOnboarding()
  // Has no upper bound of its own. The last step offers no Next button, and Location, which gets
  // this as onSkip, is the fourth of five, so the index stays in range.
  const goOn = () => setIndex(index + 1)
  // Undefined on the first step, which hides the Back button in the footer and leaves
  // useBackButton without a handler.
  const goBack = index > 0 ? () => setIndex(index - 1) : undefined
  useBackButton(goBack)

  const steps: Step[] = [
    { icon: 'sparkles', title: 'Welcome to Tethervow', content: <Welcome /> },
    { icon: 'sparkles', title: 'How Tethervow AI Works', content: <HowTheAssistantWorks /> },
    { icon: 'people', title: 'AI vs Human Professionals', content: <Professionals /> },
    {
      icon: 'location',
      title: 'Your Location (Optional)',
      content: <Location value={location} onChange={setLocation} onSkip={goOn} />,
    },
    {
      icon: 'shield-checkmark',
      title: 'Consent & Agreement',
      content: <Consent given={consent} onChange={setConsent} />,
    },
  ]
  // The cast rests on goOn and goBack keeping the index within the list.
  const step = steps[index] as Step
  const isLast = index === steps.length - 1
  // Counts from one: index 3 gives "4 of 5", and the progress value below is 4 / 5 = 0.8.
  const place = `${index + 1} of ${steps.length}`

  return (
    <Screen
      title={step.title}
      part={index}
      bare
      footer={
        <View style={{ flexDirection: 'row', gap: space.m }}>
          {goBack && <Button title="Back" variant="tinted" onPress={goBack} />}
          {isLast ? (
            <Button
              title={saving ? 'Saving...' : 'Get Started'}
              disabled={!consent || saving}
              onPress={handleComplete}
              style={{ flex: 1 }}
            />
          ) : (
            <Button
              title="Next"
              trailingIcon="arrow-forward"
              disabled={saving}
              onPress={goOn}
              style={{ flex: 1 }}
            />
          )}
        </View>
      }
    >
      <View style={{ gap: space.s }}>
        <Progress value={(index + 1) / steps.length} label={place} />
        <Text variant="small" color="secondary" align="center">
          {place}
        </Text>
      </View>
      <View style={{ flexGrow: 1, justifyContent: 'center', gap: space.l }}>
        <StepHead icon={step.icon} title={step.title} />
        {step.content}
      </View>
    </Screen>
  )
}

/**
 * The title is a polite live region, so a screen reader can read out a changed title after it has
 * finished speaking.
 */
function StepHead({ icon, title }: { icon: IconName; title: string }) {
  const { tones } = useTheme()
  return (
    <View style={{ alignItems: 'center', gap: space.m, marginVertical: space.l }}>
      <View style={{ padding: space.l, borderRadius: radius.round, backgroundColor: tones.primary.tint }}>
        <Icon name={icon} size={40} color={tones.primary.text} />
      </View>
      <Text variant="title" align="center" aria-live="polite">
        {title}
      </Text>
    </View>
  )
}
