import { Fragment, type ReactElement, type ReactNode, useEffect } from 'react'
import { View } from 'react-native'
import { List, type ListQuery } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { reloadStaffLists } from './staffPages'

interface Props<Item> {
  title: string
  query: ListQuery<Item> & { error: Error | null }
  renderItem: (item: Item) => ReactElement
  empty: ReactElement
  /** Counts, search and filters; they scroll with the items. */
  header: ReactNode
  /** Tells staff that reading failed. What was read before stays. */
  onFailure: (error: Error) => void
  /** What opens over the list. */
  children?: ReactNode
}

/** The frame of every list that staff work through. */
export function StaffList<Item extends { id: string }>({
  title,
  query,
  renderItem,
  empty,
  header,
  onFailure,
  children,
}: Props<Item>) {
  const { error } = query
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once a failure
  useEffect(() => {
    if (error) onFailure(error)
  }, [error])

  return (
    <Screen title={title} fixed>
      <List
        // With the figures above it.
        query={{ ...query, refetch: reloadStaffLists }}
        // With a key, what somebody is doing to one item never shows on the next.
        renderItem={item => <Fragment key={item.id}>{renderItem(item)}</Fragment>}
        empty={empty}
        gap={space.m}
        // Another filter begins at its top, not where an item happens to be that both show.
        maintainVisibleContentPosition={{ disabled: true }}
        header={<View style={{ gap: space.l, paddingBottom: space.l }}>{header}</View>}
      />
      {children}
    </Screen>
  )
}
