import { View } from 'react-native'
import { EMERGENCY } from '#/lib/assistant/fallback'
import { Button } from '#/ui/Button'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

const benefits: [IconName, string][] = [
  ['shield-checkmark-outline', 'Verified professionals'],
  ['heart-outline', 'Personalized support'],
  ['sparkles-outline', 'Available now'],
]

interface Props {
  visible: boolean
  onClose: () => void
  onConfirm: () => void
  /** Whom the assistant has in mind, such as "Counselor". */
  professionalType: string
  /** The member may be in danger. The sheet covers what the assistant has just said about that. */
  isUrgent: boolean
}

/** The assistant offers to bring in a person. */
export function ProfessionalHelpSuggestionModal({
  visible,
  onClose,
  onConfirm,
  professionalType,
  isUrgent,
}: Props) {
  const { tones } = useTheme()
  return (
    <Sheet
      visible={visible}
      title="We're Here to Help"
      icon={<Icon name="heart" size={26} color={tones.primary.text} />}
      onClose={onClose}
      footer={
        <>
          <Button title="Not Now" variant="plain" onPress={onClose} />
          <Button
            title="Yes, Connect Me"
            trailingIcon="arrow-forward"
            onPress={onConfirm}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      {isUrgent && <Notice tone="danger">{EMERGENCY}</Notice>}
      <Text>
        Based on our conversation, I think speaking with a verified{' '}
        <Text variant="strong" color="on-primary">
          {professionalType}
        </Text>{' '}
        might be helpful.
      </Text>
      <View style={{ gap: space.m }}>
        {benefits.map(([icon, title]) => (
          <View key={title} style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
            <Icon name={icon} size={22} color={tones.primary.text} />
            <Text>{title}</Text>
          </View>
        ))}
      </View>
    </Sheet>
  )
}
