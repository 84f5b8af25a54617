/*
 * Draws the contents of the onboarding steps: a welcome, what the assistant can and cannot do,
 * which professionals there are, the member's place and their consent. The components keep no
 * state of their own. The place and the consent come in as props and go back through callbacks, so
 * whoever renders these steps holds the answers. Fixed texts stand in lists at the top and are
 * mapped to rows or cards.
 */
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Checkbox } from '#/ui/Choices'
import { Field } from '#/ui/Field'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

/**
 * Each text is also the React key of its row, so no two entries in this list may be the same.
 */
const abilities = [
  'Provide general guidance and support',
  'Answer questions about relationships',
  'Help with communication strategies',
  'Connect you with human professionals when needed',
]

const limits = [
  'Provide medical or psychiatric diagnosis',
  'Replace licensed professional services',
  'Handle emergency situations',
]

/**
 * The title is the key of the card, so it has to stay unique while the text may repeat.
 */
const professions = [
  { title: 'Mental Health Professionals', text: 'Counselors, therapists, psychologists' },
  { title: 'Life Coaches & Mentors', text: 'Personal development and guidance' },
  { title: 'Legal Advisors', text: 'General legal guidance and consultation' },
]

export const Welcome = () => (
  <Text align="center">
    We're here to support your relationships with both AI assistance and human professionals.
  </Text>
)

/**
 * Both cards use the same row and differ in icon and colour. The colours are read from the theme
 * here and handed down, which leaves the row without a hook.
 */
export function HowTheAssistantWorks() {
  const { tones } = useTheme()
  return (
    <>
      <Card title="What Tethervow AI Can Do:">
        {abilities.map(text => (
          <Point key={text} icon="checkmark-circle" color={tones.primary.text} text={text} />
        ))}
      </Card>
      <Card title="What Tethervow AI Cannot Do:">
        {limits.map(text => (
          <Point key={text} icon="close-circle" color={tones.danger.text} text={text} />
        ))}
      </Card>
    </>
  )
}

interface PointProps {
  icon: 'checkmark-circle' | 'close-circle'
  color: string
  text: string
}

/**
 * The text takes the width that the icon leaves, so a long sentence wraps beside the icon instead
 * of running out of the row.
 */
const Point = ({ icon, color, text }: PointProps) => (
  <View style={{ flexDirection: 'row', gap: space.m }}>
    <Icon name={icon} size={22} color={color} />
    <Text style={{ flex: 1 }}>{text}</Text>
  </View>
)

export const Professionals = () => (
  <>
    <Text>
      <Text variant="strong">Tethervow AI</Text> provides 24/7 support and guidance. When you need deeper
      help, our AI can connect you with verified human professionals including:
    </Text>
    {professions.map(({ title, text }) => (
      <Card key={title} style={{ gap: space.xs }}>
        <Text variant="strong">{title}</Text>
        <Text variant="small" color="secondary">
          {text}
        </Text>
      </Card>
    ))}
    <Text>
      <Text variant="strong">Human professionals</Text> are verified, credentialed experts who provide
      specialized support. The AI remains available as a moderator during professional sessions.
    </Text>
  </>
)

/**
 * The value is passed on as typed, with no trimming or check here. `useOnboarding` trims it when
 * storing, so that "  " ends up as null.
 */
interface LocationProps {
  value: string
  onChange: (location: string) => void
  onSkip: () => void
}

export const Location = ({ value, onChange, onSkip }: LocationProps) => (
  <>
    <Text>
      Sharing your location helps us connect you with local professionals and provide better service. This is
      completely optional and can be changed later.
    </Text>
    <Field
      label="Your location"
      hideLabel
      icon="location-outline"
      placeholder="City, Country (e.g., New York, USA)"
      value={value}
      onChangeText={onChange}
      onSubmitEditing={onSkip}
    />
    <Button title="Skip" variant="plain" onPress={onSkip} />
  </>
)

/**
 * `given` is the sole source of the tick: the box changes when the caller passes the new value
 * back. `useOnboarding` stores nothing until it is true.
 */
interface ConsentProps {
  given: boolean
  onChange: (given: boolean) => void
}

export const Consent = ({ given, onChange }: ConsentProps) => (
  <>
    <Text>
      I understand that Tethervow AI provides support but may connect me with human professionals when
      appropriate. I consent to this service.
    </Text>
    <Checkbox title="I understand and consent" checked={given} onChange={onChange} />
  </>
)
