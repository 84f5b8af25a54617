/*
 * Invites a member to register a relationship, with a beating heart above a short text and a
 * button. It takes no props and keeps no state; the button pushes the registration route, so going
 * back from there returns to where the member was.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Entrance } from '#/ui/Entrance'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { Heartbeat } from './Heartbeat'

/** What a member without a relationship sees in its place. */
export function RelationshipInvitation() {
  const { tones } = useTheme()
  // The entrance wraps the heartbeat, so the fade applies to the heart and its tinted circle
  // together. Equal padding around the square icon is what makes the rounded background a circle.
  // The button's spoken label begins with its visible title and adds what is being started, which
  // "Get Started" alone does not tell.
  return (
    <Card
      title="Relationship Status"
      action={<Icon name="shield-outline" size={22} color={tones.primary.text} />}
    >
      <View style={{ alignItems: 'center', gap: space.m, paddingVertical: space.m }}>
        <Entrance fade={800} delay={200}>
          <Heartbeat>
            <View
              style={{ padding: space.xl, borderRadius: radius.round, backgroundColor: tones.danger.tint }}
            >
              <Icon name="heart" size={64} color={tones.danger.fill} />
            </View>
          </Heartbeat>
        </Entrance>
        <Text variant="title" level={3} align="center">
          Ready to build something special?
        </Text>
        <Text color="secondary" align="center" style={{ maxWidth: 460 }}>
          Registering your relationship lays a foundation of trust and transparency. It is a meaningful step
          that shows your dedication and helps the two of you build a stronger connection.
        </Text>
        <Button
          title="Get Started"
          icon="add"
          accessibilityLabel="Get Started: register your relationship"
          onPress={() => router.push('/relationship/register')}
          style={{ alignSelf: 'stretch', marginTop: space.s }}
        />
      </View>
    </Card>
  )
}
