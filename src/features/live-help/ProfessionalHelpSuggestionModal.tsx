import { View } from 'react-native'
import { emergencyServices } from '#/lib/assistant/fallback'
import type { HistoryEntry } from '#/lib/assistant/learnings'
import { Button } from '#/ui/Button'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { useProposedRole } from './proposedRole'

const benefits: [IconName, string][] = [
  ['shield-checkmark-outline', 'Verified professionals'],
  ['heart-outline', 'Personalized support'],
]
const FREE: [IconName, string] = ['sparkles-outline', 'Available now']
const BUSY: [IconName, string] = ['time-outline', 'Nobody is free right now, so an answer may take a while.']

interface Props {
  onClose: () => void
  onConfirm: () => void
  /** The member goes on with a message. */
  onTypeOn: () => void
  /** Whom the assistant has in mind, such as "Counselor". */
  professionalType: string
  /** The member may be in danger. The sheet covers what the assistant has just said about that. */
  isUrgent: boolean
  /** What the member wrote of their need: in their language they read whom to call. */
  lastWords: string
  conversationHistory: () => HistoryEntry[]
}

/** The assistant offers to bring in a person. */
export function ProfessionalHelpSuggestionModal({
  onClose,
  onConfirm,
  onTypeOn,
  professionalType,
  isUrgent,
  lastWords,
  conversationHistory,
}: Props) {
  const { tones } = useTheme()
  const { isSomebodyFree } = useProposedRole(professionalType, conversationHistory)
  const availability = isSomebodyFree === undefined ? [] : [isSomebodyFree ? FREE : BUSY]
  return (
    <Sheet
      visible
      title="We're Here to Help"
      icon={<Icon name="heart" size={26} color={tones.primary.text} />}
      onClose={onClose}
      onTypeOn={onTypeOn}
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
      {(isUrgent || isSomebodyFree === false) && (
        <Notice tone="danger">{emergencyServices(lastWords)}</Notice>
      )}
      <Text>
        Based on our conversation, I think speaking with a verified{' '}
        <Text variant="strong" color="on-primary">
          {professionalType}
        </Text>{' '}
        might be helpful.
      </Text>
      <View style={{ gap: space.m }}>
        {[...benefits, ...availability].map(([icon, title]) => (
          <View key={title} style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
            <Icon name={icon} size={22} color={tones.primary.text} />
            <Text style={{ flex: 1 }}>{title}</Text>
          </View>
        ))}
      </View>
    </Sheet>
  )
}
