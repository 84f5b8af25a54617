/*
 * Shows the feed: posts from the shared store mixed with ads by `feedItems`, under a header of
 * stories. Until there is a current user only a skeleton is drawn, and `Feed` with its reads is
 * not mounted. The first read goes through `useFirstRead`, later ones through `readAgain`, and
 * both end up in the store's `posts`. Which post has its comments or photos open is kept here, so
 * a single comment sheet and a single viewer serve all cards.
 */
import type { FlashListRef } from '@shopify/flash-list'
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSmartAds } from '#/features/ads/useSmartAds'
import { CommentSheet } from '#/features/comments/CommentSheet'
import { useLinkedItem } from '#/features/links/useLinkedItem'
import { FeedStoriesHeader } from '#/features/stories/FeedStoriesHeader'
import { isVideo } from '#/lib/isVideo'
import type { Post } from '#/state/records'
import { useApp } from '#/state/store'
import { useFirstRead } from '#/state/useFirstLoad'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { IconButton } from '#/ui/IconButton'
import { held, List } from '#/ui/List'
import { space, WIDE_WINDOW } from '#/ui/metrics'
import { PhotoViewer } from '#/ui/PhotoViewer'
import { Rings } from '#/ui/Rings'
import { Screen } from '#/ui/Screen'
import { Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { mix, useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'
import { AdCard } from './AdCard'
import { CreateMenu } from './CreateMenu'
import { type FeedItem, feedItems } from './feedItems'
import { PostCard } from './PostCard'
import { usePostEdit } from './usePostEdit'

const MOST_ADS = 20

/** What members share, newest first, with an advertisement now and then. */
export function FeedScreen() {
  // Gives a boolean, so a change in the member's details does not draw the whole screen again.
  const isSignedIn = useApp(state => state.currentUser !== null)
  return isSignedIn ? <Feed /> : <Expected />
}

/** Until it is known whose feed it is. */
function Expected() {
  // A wide window gets no brand in the heading, because it is already shown over the tabs.
  const isWide = useWindowDimensions().width >= WIDE_WINDOW
  return (
    <Screen title="Feed" tab heading={isWide ? undefined : <Brand />}>
      <FeedSkeleton />
    </Screen>
  )
}

/** What is held stays when it fails. */
const readAgain = () =>
  useApp
    .getState()
    .loadPosts()
    .catch(error => console.error('Load posts error:', error.message))

function Feed() {
  const posts = useApp(state => state.posts)
  const { isPending, isError, refetch } = useFirstRead('loadPosts')
  const { ads, countImpression } = useSmartAds('feed', MOST_ADS)
  const editing = usePostEdit()
  const isWide = useWindowDimensions().width >= WIDE_WINDOW
  const [commentedId, setCommentedId] = useState<string | null>(null)
  // Holds the post itself and not its id, so the viewer keeps its photos even if the list changes
  // meanwhile. `place` is used in a list without the videos: for a video followed by two photos,
  // the second photo has place 1.
  const [viewed, setViewed] = useState<{ post: Post; place: number } | null>(null)

  const [firstId, setFirstId] = useState<string>()
  // Setting state while rendering makes React render again at once with the id in place. It cannot
  // loop: once set, the condition is false, and with no posts nothing is set. The id then stays
  // the same, even when newer posts come in front of it, until a refresh.
  if (!firstId && posts[0]) setFirstId(posts[0].id)
  const items = feedItems(posts, ads, firstId)
  const refresh = async () => {
    // If the first read failed, that query itself has to be repeated to clear its error. Otherwise
    // the posts are read again, and a failure is only logged, so what is shown stays.
    await (isError ? refetch() : readAgain())
    // Only after the read, so that the next render takes the first post of the new list and not of
    // the old one.
    setFirstId(undefined)
  }
  const list = useRef<FlashListRef<FeedItem>>(null)
  useLinkedItem('post', posts.length > 0, async postId => {
    // A post that is not among the items gives -1, hence index 0, and the list goes to its top.
    // One at place 3 gives 4.
    const index = items.findIndex(({ id }) => id === postId) + 1
    // The first jump goes by heights that are not final yet; the one in the next frame corrects
    // it.
    await list.current?.scrollToIndex({ index, animated: false })
    // The stories have their height only after the first drawing.
    requestAnimationFrame(() => void list.current?.scrollToIndex({ index, animated: false }))
  })

  // `editing` is not part of the items, so it goes in as `extraData` for the rows to follow it.
  // Ads and posts are given different item types so that a recycled row is reused for its own
  // kind. The sheet and the viewer are mounted only while something is open, so each opening
  // starts afresh.
  return (
    <Screen title="Feed" tab fixed heading={isWide ? undefined : <Brand />} actions={<Actions />}>
      <List
        ref={list}
        query={held(items, { loading: isPending, failed: isError, refresh })}
        gap={space.l}
        top={<FeedStoriesHeader context="feed" />}
        getItemType={item => ('ad' in item ? 'ad' : 'post')}
        extraData={editing}
        skeleton={<FeedSkeleton />}
        empty={<NoPosts />}
        renderItem={item =>
          'ad' in item ? (
            <AdCard key={item.id} ad={item.ad} countImpression={countImpression} />
          ) : (
            <PostCard
              key={item.id}
              post={item.post}
              editing={editing}
              onOpenPhoto={place => setViewed({ post: item.post, place })}
              onOpenComments={() => setCommentedId(item.id)}
            />
          )
        }
      />
      {commentedId && <CommentSheet on="post" itemId={commentedId} onClose={() => setCommentedId(null)} />}
      {viewed && (
        <PhotoViewer
          photos={viewed.post.mediaUrls.filter(url => !isVideo(url))}
          start={viewed.place}
          label={`Photo by ${viewed.post.userName}`}
          onClose={() => setViewed(null)}
        />
      )}
    </Screen>
  )
}

/** In a wide window it stands over the tabs already. */
function Brand() {
  const { tones } = useTheme()
  return (
    <View style={styles.brand}>
      <Rings size={24} color={tones.primary.fill} softColor={mix(tones.page, tones.primary.fill, 0.45)} />
      <Text variant="title" numberOfLines={1} style={styles.name}>
        Tethervow
      </Text>
    </View>
  )
}

/**
 * Keeps the menu's state to itself, so opening it does not draw the feed again. The button to the
 * messages appears only where that route exists.
 */
function Actions() {
  const exists = useRouteExists()
  const [isCreating, setCreating] = useState(false)
  return (
    <>
      <IconButton icon="add" label="Create" size={28} onPress={() => setCreating(true)} />
      {exists('/(tabs)/messages') && (
        <IconButton
          icon="chatbubble-outline"
          label="Messages"
          onPress={() => router.push('/(tabs)/messages')}
        />
      )}
      <CreateMenu visible={isCreating} onClose={() => setCreating(false)} />
    </>
  )
}

const NoPosts = () => (
  <Entrance>
    <EmptyState
      icon="heart-outline"
      title="No Posts Yet"
      text="Be the first to share your relationship journey! Create a post to get started."
      action={
        <Button title="Create Your First Post" icon="add" onPress={() => router.push('/post/create')} />
      }
    />
  </Entrance>
)

/**
 * Drawn both while the member is unknown and during the first read, so the screen looks the same
 * as one passes into the other.
 */
const FeedSkeleton = () => (
  <View style={styles.skeleton}>
    <Skeleton height={420} />
    <Skeleton height={420} />
  </View>
)

/**
 * Both the brand and its name may shrink, so a narrow header cuts the name short instead of
 * pushing the actions out.
 */
const styles = StyleSheet.create({
  brand: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: space.m },
  name: { flexShrink: 1 },
  skeleton: { gap: space.l },
})
