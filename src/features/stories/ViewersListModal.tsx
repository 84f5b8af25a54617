/*
 * Shows a story's owner who has looked at it, in a sheet with a tab for the viewers and one for
 * insights. The list and the number above it come from two separate queries, which the refresh
 * button reads again together. Pages are cut by the time of viewing: each further one asks for
 * views earlier than the last row so far.
 */
import { useInfiniteQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { List } from '#/ui/List'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Segmented } from '#/ui/Segmented'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { storyTime, useViewCount } from './StoryHeader'
import { emojiOf, type StatusRecord, viewers } from './story'
import { getStatusViewers, type StatusViewer, VIEWERS_PAGE } from './storyActions'

/**
 * `as const` keeps the values literal, and the type of the chosen tab is derived from them.
 */
const tabs = [
  { value: 'viewers', title: 'Viewers' },
  { value: 'insights', title: 'Insights' },
] as const

/** Who has looked at a story, for its owner. */
export function ViewersListModal({ story, onClose }: { story: StatusRecord; onClose: () => void }) {
  // Leaving the viewers' tab unmounts its list; with a `staleTime` of 0 it is read again on
  // return.
  const [tab, setTab] = useState<(typeof tabs)[number]['value']>('viewers')
  return (
    <Sheet visible fixed title="Story viewers" onClose={onClose}>
      <View style={{ flex: 1, gap: space.s }}>
        <View style={{ paddingHorizontal: space.l }}>
          <Segmented label="Show" options={tabs} value={tab} onChange={setTab} />
        </View>
        {tab === 'viewers' ? (
          <Viewers story={story} onClose={onClose} />
        ) : (
          <EmptyState icon="bar-chart-outline" tone="neutral" title="Insights coming soon" />
        )}
      </View>
    </Sheet>
  )
}

function Viewers({ story, onClose }: { story: StatusRecord; onClose: () => void }) {
  // Counted apart from the list, which knows just the pages loaded so far: of 120 viewers it first
  // holds 50.
  const count = useViewCount(story, true)
  const query = useInfiniteQuery({
    queryKey: ['stories', 'viewers', story.id],
    // The first page is asked for with 'infinity', which PostgreSQL takes as later than any other
    // time.
    queryFn: ({ pageParam }) => getStatusViewers(story.id, pageParam),
    initialPageParam: 'infinity',
    // A full page may have more behind it; undefined ends the list. 120 viewers come as 50, 50 and
    // 20, and the 20 stops it. Exactly 100 take a third, empty page to find the end.
    getNextPageParam: page => (page.length === VIEWERS_PAGE ? page.at(-1)?.viewed_at : undefined),
    staleTime: 0,
  })
  // Both at once, so that the number and the rows agree. The button's spinner follows the list
  // alone.
  const handleRefresh = () => Promise.all([query.refetch(), count.refetch()])

  // `replace` puts the profile in the place of the current screen, so going back from it doesn't
  // lead here again.
  const handleNavigateToProfile = (viewerId: string) => {
    onClose()
    router.replace(`/profile/${viewerId}`)
  }

  // The name falls back with `||`, so an empty one also reads "Unknown User".
  return (
    <>
      <View
        style={{
          flexDirection: 'row',
          alignItems: 'center',
          justifyContent: 'space-between',
          paddingHorizontal: space.l,
        }}
      >
        <Text color="secondary">{viewers(count.data ?? 0)}</Text>
        <Button
          title="Refresh"
          icon="refresh"
          variant="plain"
          size="small"
          loading={query.isRefetching}
          onPress={handleRefresh}
        />
      </View>
      <List
        query={query}
        empty="No viewers yet"
        renderItem={viewer => (
          <ListRow
            title={viewer.user.full_name || 'Unknown User'}
            subtitle={storyTime(viewer.viewed_at, ' ago')}
            leading={<Avatar name={viewer.user.full_name} uri={viewer.user.profile_picture} size={48} />}
            trailing={<Answers viewer={viewer} />}
            onPress={() => handleNavigateToProfile(viewer.viewer_id)}
          />
        )}
      />
    </>
  )
}

/** The viewer's reaction, and whether they wrote. */
function Answers({ viewer }: { viewer: StatusViewer }) {
  const { tones } = useTheme()
  // Undefined without a reaction or for an unknown one, and then no emoji is drawn.
  const emoji = emojiOf(viewer.reaction_type)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      {emoji && <Text>{emoji}</Text>}
      {viewer.has_message && (
        <View role="img" aria-label="Replied">
          <Icon name="chatbubble" size={18} color={tones.primary.text} />
        </View>
      )}
    </View>
  )
}
