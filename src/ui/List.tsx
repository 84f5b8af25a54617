import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { type ReactElement, type Ref, useState } from 'react'
import { View } from 'react-native'
import { EmptyState, ErrorState } from './EmptyState'
import { type ColumnWidth, column, space } from './metrics'
import { Loading } from './Skeleton'
import { Spinner } from './Spinner'
import { useTheme } from './theme'

/** The part of a TanStack query that a list draws: one answer, or one in pages. */
export interface ListQuery<Item> {
  data: readonly Item[] | { pages: readonly (readonly Item[])[] } | undefined
  isPending: boolean
  isError: boolean
  refetch: () => Promise<unknown>
  hasNextPage?: boolean
  isFetchingNextPage?: boolean
  fetchNextPage?: () => unknown
}

/** What the shared state holds, as a list's query. */
export const held = <Item,>(
  items: readonly Item[],
  {
    loading = false,
    failed = false,
    refresh = async () => {},
  }: { loading?: boolean; failed?: boolean; refresh?: () => Promise<unknown> } = {},
): ListQuery<Item> => ({
  data: loading && !items.length ? undefined : items,
  isPending: loading,
  isError: failed,
  refetch: refresh,
})

interface Props<Item>
  extends Pick<
    FlashListProps<Item>,
    | 'numColumns'
    | 'onScroll'
    | 'getItemType'
    | 'extraData'
    | 'onViewableItemsChanged'
    | 'viewabilityConfig'
    | 'maintainVisibleContentPosition'
  > {
  query: ListQuery<Item>
  renderItem: (item: Item, index: number) => ReactElement | null
  /** Told apart by `id` when not given. */
  keyOf?: (item: Item) => string
  /** What to say when there is nothing: a sentence, or an `EmptyState`. */
  empty: string | ReactElement
  /** Scroll with the items. */
  header?: ReactElement | null
  /**
   * In place of `header`, where new items arrive at the top: whoever rests there keeps it in sight, and sees them come.
   * It is the row before the first item, and counts for `scrollToIndex`.
   */
  top?: ReactElement
  footer?: ReactElement | null
  /** In place of rows with a picture and two lines. */
  skeleton?: ReactElement
  /** Between the items. */
  gap?: number
  width?: ColumnWidth
  ref?: Ref<FlashListRef<Item>>
}

/** Rows beside the items. */
const TOP = { id: 'top' }
const NOTHING = { id: 'nothing' }

const idOf = (item: unknown) => String((item as { id: unknown }).id)

/** A list of any length, with all that can be said while there is none. Fills its place: use it in a `fixed` screen. */
export function List<Item>({
  query,
  renderItem,
  keyOf = idOf,
  empty,
  header,
  top,
  footer,
  skeleton = <Loading rows={7} />,
  gap = 0,
  width = 'regular',
  getItemType,
  ref,
  ...rest
}: Props<Item>) {
  const { tones } = useTheme()
  const [refreshing, setRefreshing] = useState(false)
  const refresh = () => {
    setRefreshing(true)
    query.refetch().finally(() => setRefreshing(false))
  }

  const { data } = query
  const items = data && ('pages' in data ? data.pages.flat() : data)
  const nothing = () => {
    if (query.isError && !items?.length) return <ErrorState onRetry={query.refetch} />
    if (!items) return skeleton
    return typeof empty === 'string' ? <EmptyState title={empty} /> : empty
  }

  const rows = top ? [TOP as Item, ...(items?.length ? items : [NOTHING as Item])] : (items ?? [])
  const isOwn = (row: Item) => row === TOP || row === NOTHING
  const render = (row: Item, index: number) => {
    if (row === TOP) return top ?? null
    return row === NOTHING ? nothing() : renderItem(row, top ? index - 1 : index)
  }

  return (
    <View style={{ flex: 1 }}>
      <FlashList
        {...rest}
        ref={ref}
        data={rows}
        keyExtractor={row => (isOwn(row) ? idOf(row) : keyOf(row))}
        getItemType={(row, index) => (isOwn(row) ? idOf(row) : getItemType?.(row, index))}
        renderItem={({ item, index }) => render(item, index)}
        ItemSeparatorComponent={gap ? () => <View style={{ height: gap }} /> : undefined}
        ListHeaderComponent={header}
        ListEmptyComponent={nothing()}
        ListFooterComponent={
          query.isFetchingNextPage ? (
            <Spinner color={tones.primary.fill} style={{ padding: space.l }} />
          ) : (
            footer
          )
        }
        // Keeps the scroll bar at the window's edge while the items stand in the middle.
        contentContainerStyle={{
          width: '100%',
          maxWidth: column[width],
          alignSelf: 'center',
          padding: space.l,
        }}
        keyboardShouldPersistTaps="handled"
        refreshing={refreshing}
        onRefresh={refresh}
        onEndReached={() => {
          if (query.hasNextPage && !query.isFetchingNextPage) query.fetchNextPage?.()
        }}
      />
    </View>
  )
}
