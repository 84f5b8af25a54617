import { type ReactNode, useRef, useState } from 'react'
import { ScrollView } from 'react-native'
import { Photo } from './Photo'

interface Props {
  photos: readonly string[]
  /** Which of them shows first. */
  start: number
  /** What they belong to, for screen readers. */
  label: string
  /** What lies over the photos, given the place of the one that shows and a way to another. */
  children: (place: number, show: (place: number) => void) => ReactNode
}

/** Photos as large as the place they are given, side by side: swiped with a finger, paged with arrow keys. */
export function PhotoPages({ photos, start, label, children }: Props) {
  const strip = useRef<ScrollView>(null)
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 })
  const [place, setPlace] = useState(start)
  const showAgain = () => strip.current?.scrollTo({ x: place * width, animated: false })

  return (
    <>
      <ScrollView
        ref={strip}
        onLayout={event => setSize(event.nativeEvent.layout)}
        // At first, and when the pages have got another width.
        onContentSizeChange={showAgain}
        horizontal
        tabIndex={0}
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={event => {
          if (width) setPlace(Math.round(event.nativeEvent.contentOffset.x / width))
        }}
      >
        {photos.map((uri, index) => (
          <Photo
            key={uri}
            uri={uri}
            label={`${label}, ${index + 1} of ${photos.length}`}
            contentFit="contain"
            style={{ width, height, backgroundColor: 'transparent' }}
          />
        ))}
      </ScrollView>
      {children(place, next => strip.current?.scrollTo({ x: next * width }))}
    </>
  )
}
