/*
 * Shows staff a greeting and the links to the admin screens, grouped into titled cards. StaffGate
 * stands around the whole with the rank moderator, and Dashboard inside it reads the current user
 * from the store. That user's role goes into the choice of tiles, the request for pending payments
 * and the title of the badge. The number of pending payments is shown on one tile only.
 */
import { type Href, router } from 'expo-router'
import { View } from 'react-native'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Entrance } from '#/ui/Entrance'
import { Icon } from '#/ui/Icon'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'
import { usePendingPayments } from './ads/paymentReviews'
import { isAtLeast } from './roles'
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
  // The data is undefined until a number has arrived; 0 then leaves the payments tile without its
  // marker.
  const { data: pendingPayments = 0 } = usePendingPayments(isAtLeast(me?.role, 'admin'))
  useReadOnReturn(['staff', 'payment_submissions'])
  // Stands below the hooks, as React needs the same hooks in each render, and lets the code below
  // use me.role without a check.
  if (!me) return null
  // The payments tile is recognised by its path, so changing that path in the tiles alone would
  // make the number disappear without an error. The cast to Href also keeps the compiler from
  // checking paths against the routes.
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
                  trailing={
                    tile.path === '/admin/payment-verifications' && pendingPayments > 0 ? (
                      <PendingPayments count={pendingPayments} />
                    ) : undefined
                  }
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

/**
 * Rendered only with a count above 0. The centring parent keeps the coloured pill as narrow as its
 * text: one digit stays at the minimum of 24, of which padding takes 12, and longer numbers widen
 * it.
 */
function PendingPayments({ count }: { count: number }) {
  const { tones } = useTheme()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      <View style={{ alignItems: 'center' }}>
        <View
          style={{
            minWidth: 24,
            paddingHorizontal: 6,
            borderRadius: radius.round,
            alignItems: 'center',
            backgroundColor: tones.danger.fill,
          }}
        >
          <Text variant="label" color="white">
            {count}
          </Text>
        </View>
        <Text variant="caption">Pending</Text>
        <Text variant="caption" color="secondary">{`Ads ${count}`}</Text>
      </View>
      <Icon name="chevron-forward" size={18} color={tones.faint} />
    </View>
  )
}

/**
 * Gets the user as a prop, after Dashboard has ruled out null.
 */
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
