/*
 * Keeps the held page and the scroll offset in step, both ways. A changed list goes through
 * placeIn during render, and the layout effect scrolls to the new index before the screen is
 * painted. A scroll by the member arrives through follow, which notes the offset first so that the
 * effect doesn't scroll there again.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView } from 'react-native'
import { type Page, type Place, placeIn } from './pages'

/** Where the member stands in a pager whose pages are all so high. Pages that come or go around it don't move it. */
export function usePlace(pages: Page[], height: number) {
  const [held, setPlace] = useState<Place>({ key: null, index: 0 })
  const place = placeIn(held, pages)
  // Setting state while rendering makes React render again at once; it ends because placeIn
  // returns the same object when nothing has moved.
  if (place !== held) setPlace(place)

  const scroller = useRef<ScrollView>(null)
  const scrolledTo = useRef({ index: 0, height })
  useLayoutEffect(() => {
    const there = scrolledTo.current
    if (there.index === place.index && there.height === height) return
    scrolledTo.current = { index: place.index, height }
    scroller.current?.scrollTo({ y: place.index * height, animated: false })
  }, [place.index, height])

  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const index = Math.round(nativeEvent.contentOffset.y / height)
    const key = pages[index]?.key
    if (key === undefined) return
    scrolledTo.current = { index, height }
    if (key !== place.key) setPlace({ key, index })
  }

  return { place, setPlace, scroller, follow }
}
