/*
 * Builds the account card from fixed lists of entries. The role decides whether the advertising
 * entry comes first, and the professional check chooses between two lists that never appear
 * together. What remains is filtered by whether its route exists, so an entry can be listed here
 * before its screen is there. Log Out stands outside the lists and is shown whatever the filter
 * leaves.
 */
import { router } from 'expo-router'
import { useIsProfessional } from '#/state/professionals/useIsProfessional'
import type { User } from '#/state/records'
import { confirmLogout } from '#/state/session/confirmLogout'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { useRouteExists } from '#/ui/useRouteExists'

interface Entry {
  title: string
  icon: IconName
  path: string
  /** A state that the entry stands for. */
  badge?: string
}

const forAdvertisers: Entry[] = [
  { title: 'Manage Advertisements', icon: 'megaphone-outline', path: '/admin/advertisements' },
]
/**
 * Shares the title "My Bookings" with the clients' list, though the path differs. Titles serve as
 * React keys, which works because just one of the two lists is used at a time.
 */
const forProfessionals: Entry[] = [
  { title: 'Session Requests', icon: 'chatbubbles-outline', path: '/professional/session-requests' },
  { title: 'My Bookings', icon: 'calendar-outline', path: '/professional/bookings' },
  { title: 'My Reviews', icon: 'star-outline', path: '/professional/reviews' },
  {
    title: 'Professional Availability',
    icon: 'time-outline',
    path: '/settings/professional-availability',
    badge: 'Active',
  },
]
const forClients: Entry[] = [
  { title: 'My Bookings', icon: 'calendar-outline', path: '/bookings' },
  { title: 'Become a Professional', icon: 'briefcase-outline', path: '/settings/become-professional' },
]
/**
 * Settings and Privacy lead to the same path, so the path could not serve as the key.
 */
const forEverybody: Entry[] = [
  { title: 'Settings', icon: 'settings-outline', path: '/settings' },
  { title: 'My Ads', icon: 'pricetag-outline', path: '/ads' },
  { title: 'Privacy', icon: 'lock-closed-outline', path: '/settings' },
]

/** The ways to everything of one's own, and out. */
export function AccountMenu({ me }: { me: User }) {
  const exists = useRouteExists()
  // May be undefined as well as a boolean; undefined gets the clients' entries, like false.
  const isProfessional = useIsProfessional()
  const managesAds = me.role === 'admin' || me.role === 'super_admin'
  const entries = [
    ...(managesAds ? forAdvertisers : []),
    ...(isProfessional ? forProfessionals : forClients),
    ...forEverybody,
  ].filter(({ path }) => exists(path))

  return (
    <Card title="Account" style={{ gap: 0 }}>
      {entries.map(({ title, icon, path, badge }) => (
        <ListRow
          key={title}
          title={title}
          icon={icon}
          subtitle={badge && <Badge title={badge} tone="success" />}
          onPress={() => router.push(path)}
        />
      ))}
      <ListRow
        title="Log Out"
        icon="log-out-outline"
        tone="danger"
        trailing={false}
        onPress={confirmLogout}
      />
    </Card>
  )
}
