/*
 * Lays out the confirmation of a registration: a heading, the legal document if there is one, the
 * statements, a checkbox and a notice. It keeps no state of its own: isGiven and give come from
 * the registration, and both boxes read and set that one value, so ticking either ticks the other.
 * The statements can't be ticked singly; the checkbox beneath them stands for all.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { LegalAcceptanceCheckbox } from '#/features/legal/LegalAcceptanceCheckbox'
import { Checkbox } from '#/ui/Choices'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import type { Registration } from './useRegistration'

/**
 * Each text is also the key of its row, so no two may be alike.
 */
const statements = [
  "I have my partner's explicit consent to register this relationship",
  'I understand this information may become publicly visible once verified',
  'My partner will receive a notification to confirm this relationship',
  'False relationship registrations may result in account restrictions',
]

/** One consent, which the document's box and the row under the statements both show. */
export function ConsentStep({ consent: { document, isGiven, give } }: Registration) {
  const { tones } = useTheme()
  // Without a document its box is left out, and the checkbox alone gives the consent. The id that
  // the document's box reports is dropped, as there is a single consent to set. A document with
  // the slug terms would open at /legal/terms.
  return (
    <>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
        <Icon name="alert-circle-outline" size={24} color={tones.warning.text} />
        <Text variant="heading" level={3} style={{ flex: 1 }}>
          Final Confirmation: Consent & Privacy
        </Text>
      </View>
      {document && (
        <LegalAcceptanceCheckbox
          document={document}
          isAccepted={isGiven}
          onToggle={(_id, isAccepted) => give(isAccepted)}
          onViewDocument={({ slug }) => router.push(`/legal/${slug}`)}
          required={document.isRequired}
        />
      )}
      <View style={{ gap: space.m }}>
        {statements.map(statement => (
          <View key={statement} style={{ flexDirection: 'row', gap: space.m }}>
            <Icon name="checkmark-circle" size={22} color={tones.success.text} />
            <Text style={{ flex: 1 }}>{statement}</Text>
          </View>
        ))}
      </View>
      <Checkbox
        title="I confirm all of the above and agree to register this relationship"
        checked={isGiven}
        onChange={give}
      />
      <Notice>
        Your partner will receive a notification to confirm this relationship. Once confirmed, your
        relationship status will be verified and may become publicly visible based on your privacy settings.
      </Notice>
    </>
  )
}
