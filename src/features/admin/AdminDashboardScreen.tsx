import { type Href, router } from 'expo-router'
import { View } from 'react-native'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Entrance } from '#/ui/Entrance'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useRouteExists } from '#/ui/useRouteExists'
import { StaffGate } from './StaffGate'
import { tilesFor } from './tiles'

const TITLE = 'Admin Dashboard'

/** The way to every screen for staff. */
export const AdminDashboardScreen = () => (
  <StaffGate title={TITLE} text="You don't have admin permissions" atLeast="moderator">
    <Dashboard />
  </StaffGate>
)

function Dashboard() {
  const me = useApp(state => state.currentUser)
  const exists = useRouteExists()
  if (!me) return null
  return (
    <Screen title={TITLE}>
      <Greeting me={me} />
      <Entrance style={{ gap: space.xl }}>
        {tilesFor(me.role, exists).map(({ title, tone, tiles }) => (
          <View key={title} style={{ gap: space.s }}>
            <Text variant="label" color="secondary" role="heading" aria-level={2}>
              {title.toUpperCase()}
            </Text>
            <Card style={{ gap: space.xs, paddingVertical: space.s }}>
              {tiles.map(tile => (
                <ListRow
                  key={tile.path}
                  icon={tile.icon}
                  tone={tone}
                  title={tile.title}
                  subtitle={tile.text}
                  onPress={() => router.push(tile.path as Href)}
                />
              ))}
            </Card>
          </View>
        ))}
      </Entrance>
    </Screen>
  )
}

const Greeting = ({ me }: { me: User }) => (
  <Entrance scale={0.95}>
    <Card>
      <ListRow
        icon="grid-outline"
        title={me.fullName}
        subtitle="Welcome back"
        trailing={
          <Badge
            title={me.role === 'super_admin' ? 'Super Admin' : 'Admin'}
            tone="primary"
            icon="shield-outline"
          />
        }
      />
    </Card>
  </Entrance>
)
