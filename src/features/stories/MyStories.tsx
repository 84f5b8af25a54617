import { router } from 'expo-router'
import { timeAgo } from '#/lib/dates'
import { Card } from '#/ui/Card'
import { ListRow } from '#/ui/ListRow'
import { useNewestOwnStory } from './newestOwnStory'
import { whyPast } from './story'

/** The way from one's profile to all stories of one's own, once there is one. */
export function MyStories() {
  const { data: newest } = useNewestOwnStory()
  if (!newest) return null
  const past = whyPast(newest)
  return (
    <Card>
      <ListRow
        title="My Stories"
        icon="albums-outline"
        subtitle={[timeAgo(newest.created_at), past].filter(Boolean).join(' · ')}
        onPress={() => router.push(`/status/${newest.user_id}`)}
      />
    </Card>
  )
}
