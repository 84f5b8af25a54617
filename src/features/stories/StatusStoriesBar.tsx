/*
 * Draws a horizontal strip of members with stories, headed by a button to create one and the
 * reader's own entry. Pages from the strip query are joined, put in a steady order and split into
 * own and others. The context picks cards or bubbles, while loading, paging and pressing work
 * alike for both.
 */
import { type Href, router } from 'expo-router'
import { FlatList, View } from 'react-native'
import { useApp } from '#/state/store'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useNewestOwnStory } from './newestOwnStory'
import { CreateBubble, StoryBubble } from './StoryBubble'
import { CreateCard, OtherUserStoryCard, YourStoryCard } from './StoryCard'
import { type StatusFeedItem, type StripContext, toEntry, useStoryStrip } from './storyFeed'
import { fetchFirstStory } from './userStories'
import { useSteadyOrder } from './useSteadyOrder'

interface Props {
  /** Tall cards over the feed, round pictures over conversations. */
  context: StripContext
  /** In place of opening the stories of the member whose entry was pressed. */
  onStatusPress?: (item: StatusFeedItem) => void
}

const open = (userId: string) => router.push(`/status/${userId}`)

/** Who has stories, and where to make one. */
export function StatusStoriesBar({ context, onStatusPress }: Props) {
  const me = useApp(state => state.currentUser)
  const { data, dataUpdatedAt, isPending, hasNextPage, isFetchingNextPage, fetchNextPage } =
    useStoryStrip(context)
  const isFeed = context === 'feed'
  const height = isFeed ? 200 : 94
  const items = useSteadyOrder(data?.pages.flat() ?? [], dataUpdatedAt)
  // The reader's own entry in the strip, if there is one. Signed out, nobody matches.
  const active = items.find(({ user_id }) => user_id === me?.id)
  // Needed only when the strip has no own entry, so the loading view waits for it in that case
  // alone.
  const { data: past, isPending: isPastPending } = useNewestOwnStory()

  // All at once: a card that came later would push the others aside.
  if (isPending || (isPastPending && !active)) {
    return (
      <View style={{ height, alignItems: 'center', justifyContent: 'center' }}>
        <Text variant="caption" color="secondary">
          Loading stories...
        </Text>
      </View>
    )
  }
  // The entry from the strip wins. Otherwise the newest own story is made into one, which needs
  // both the story and the signed-in user.
  const own = active ?? (past && me && toEntry(past, me))
  // Compared by identity, which works because the own entry was taken from this same array. The
  // header draws it, so leaving it in would show it twice.
  const others = items.filter(item => item !== active)
  const create = () => router.push('/status/create' as Href)
  const openOwn = () => me && open(me.id)

  return (
    <FlatList
      horizontal
      aria-label="Stories"
      data={others}
      keyExtractor={({ user_id }) => user_id}
      showsHorizontalScrollIndicator={false}
      style={{ flexGrow: 0, minHeight: height, marginHorizontal: -space.l }}
      contentContainerStyle={{ gap: isFeed ? space.s : space.xs, paddingHorizontal: space.l }}
      ListHeaderComponent={
        <View style={{ flexDirection: 'row', gap: isFeed ? space.s : space.xs }}>
          {isFeed ? <CreateCard onPress={create} /> : <CreateBubble onPress={create} />}
          {own &&
            (isFeed ? (
              <YourStoryCard item={own} onPress={openOwn} />
            ) : (
              <StoryBubble item={own} isOwn onPress={openOwn} />
            ))}
        </View>
      }
      onEndReachedThreshold={1}
      onEndReached={() => {
        // The end can be reported again while a page is still loading; this keeps it to one
        // request at a time.
        if (hasNextPage && !isFetchingNextPage) void fetchNextPage()
      }}
      renderItem={({ item }) => {
        const press = {
          item,
          // Loading starts when the finger goes down, which gains a little time before the press
          // opens the stories.
          onPressIn: () => fetchFirstStory(item.user_id),
          onPress: () => (onStatusPress ? onStatusPress(item) : open(item.user_id)),
        }
        return isFeed ? <OtherUserStoryCard {...press} /> : <StoryBubble {...press} />
      }}
    />
  )
}
