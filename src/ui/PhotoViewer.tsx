import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { IconButton } from './IconButton'
import { radius, space } from './metrics'
import { Photo } from './Photo'
import { Text } from './Text'
import { useInsets } from './useInsets'
import { Viewer } from './Viewer'

interface Props {
  photos: readonly string[]
  /** Which of them shows first. */
  start?: number
  /** What they belong to, for screen readers. */
  label: string
  onClose: () => void
}

/** Photos in full, side by side: swiped with a finger, paged with a mouse. */
export function PhotoViewer({ photos, start = 0, label, onClose }: Props) {
  const { width, height } = useWindowDimensions()
  const insets = useInsets()
  const strip = useRef<ScrollView>(null)
  const [index, setIndex] = useState(start)
  const show = (next: number) => strip.current?.scrollTo({ x: next * width })
  const showStart = () => strip.current?.scrollTo({ x: start * width, animated: false })

  return (
    <Viewer label={label} onClose={onClose}>
      <ScrollView
        ref={strip}
        onLayout={showStart}
        horizontal
        // Arrow keys page through them too.
        tabIndex={0}
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={event => setIndex(Math.round(event.nativeEvent.contentOffset.x / width))}
      >
        {photos.map((uri, place) => (
          <Photo
            key={uri}
            uri={uri}
            label={`${label}, ${place + 1} of ${photos.length}`}
            contentFit="contain"
            style={{ width, height, backgroundColor: 'transparent' }}
          />
        ))}
      </ScrollView>
      {photos.length > 1 && (
        <View style={[styles.pager, { bottom: insets.bottom + space.l }]}>
          <IconButton
            icon="chevron-back"
            label="Previous"
            color="#FFFFFF"
            disabled={index === 0}
            onPress={() => show(index - 1)}
          />
          <Text variant="label" color="white">
            {index + 1} / {photos.length}
          </Text>
          <IconButton
            icon="chevron-forward"
            label="Next"
            color="#FFFFFF"
            disabled={index === photos.length - 1}
            onPress={() => show(index + 1)}
          />
        </View>
      )}
    </Viewer>
  )
}

const styles = StyleSheet.create({
  pager: {
    position: 'absolute',
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    borderRadius: radius.round,
    backgroundColor: '#000000A6',
  },
})
