/*
 * Lays out the page for one shared item and picks what stands in it: a notice for a missing id,
 * the item, a loading state or a failure with a way to try again. The caller runs the query and
 * draws the item through children; the frame adds the author's review state above it. The footer
 * with the way to the tab appears once there is an item.
 */
import { type Href, router } from 'expo-router'
import type { ReactNode, Ref } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { type ColumnWidth, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { OwnReviewState } from './OwnReviewState'
import type { useSharedItem } from './useSharedItem'

/**
 * Title of the screen, name of the tab in button labels, and the route that openTab goes to.
 */
const places = {
  post: { title: 'Post', tab: 'Feed', route: '/(tabs)/feed' },
  reel: { title: 'Reel', tab: 'Reels', route: '/(tabs)/reels' },
} as const

interface Props<Item> {
  kind: 'post' | 'reel'
  /** Empty when the link is cut off. */
  id: string
  query: ReturnType<typeof useSharedItem<Item>>
  /** Draws the item once it is here. */
  children: (item: Item) => ReactNode
  width?: ColumnWidth
  /** Above the way to the tab. */
  footer?: ReactNode
  /** The item has two columns, and what is under it belongs to the second. */
  isFooterBeside?: boolean
  scroll?: Ref<ScrollView>
}

/** The frame around one post or reel that a shared link opened, for members and visitors. */
export function SharedItemScreen<Item>({
  kind,
  id,
  query,
  children,
  width,
  footer,
  isFooterBeside = false,
  scroll,
}: Props<Item>) {
  const { title, tab, route } = places[kind]
  const { data: item, error, isFetching, refetch } = query
  // Goes back to the tab if it is already in the stack, rather than putting a second one on top.
  const openTab = () => router.dismissTo(route as Href)

  const content = () => {
    // Has to come first: the query is disabled without an id, so the loading state below would
    // never end.
    if (!id) {
      return (
        <EmptyState
          icon="unlink-outline"
          title="Invalid link"
          text={`This ${kind} link is invalid or incomplete.`}
          action={<Button title="Go back" onPress={() => router.replace('/')} />}
        />
      )
    }
    // Checked before the error, because a failed refetch keeps the data from earlier and the
    // reader should keep seeing it.
    if (item) {
      return (
        <>
          <OwnReviewState kind={kind} id={id} />
          {children(item)}
        </>
      )
    }
    // A refetch after a failure still carries the old error, so isFetching brings the loading
    // state back during a retry. The failure shows once nothing is running.
    if (isFetching || !error) return <Loading label={`Loading ${kind}…`} />
    return (
      <EmptyState
        icon="cloud-offline-outline"
        title={`Couldn’t open ${kind}`}
        text={reasonOf(error, `Failed to load ${kind}`)}
        action={
          <>
            <Button title="Try again" onPress={() => refetch()} />
            <Button title={`Go to ${tab}`} variant="plain" onPress={openTab} />
          </>
        }
      />
    )
  }

  return (
    <Screen
      title={title}
      backIcon="close"
      width={width}
      scroll={scroll}
      footer={
        item && (
          <View style={isFooterBeside && styles.beside}>
            {footer}
            <Button title={`Open ${tab}`} variant="tinted" onPress={openTab} />
          </View>
        )
      }
    >
      {content()}
    </Screen>
  )
}

const styles = StyleSheet.create({
  beside: { width: '50%', alignSelf: 'flex-end', paddingLeft: space.l / 2 },
})
