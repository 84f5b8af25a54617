import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { isVideo } from '#/lib/isVideo'
import { IconButton } from '#/ui/IconButton'
import { radius, WIDE_WINDOW } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Touchable } from '#/ui/Touchable'
import { Video } from '#/ui/Video'

interface Props {
  urls: readonly string[]
  /** Whose post it is, for screen readers. */
  author: string
  /** The photo's place among the post's photos. */
  onOpenPhoto: (place: number) => void
}

/** A post's photos and videos side by side, swiped with a finger and paged with a mouse. */
export function PostMedia({ urls, author, onOpenPhoto }: Props) {
  const strip = useRef<ScrollView>(null)
  const [width, setWidth] = useState(0)
  const [index, setIndex] = useState(0)
  const isWide = useWindowDimensions().width >= WIDE_WINDOW
  // In a wide column a square would leave no room for anything else.
  const ratio = isWide ? 4 / 3 : 1
  const show = (next: number) => strip.current?.scrollTo({ x: next * width })

  const pages = urls.map((url, place) => {
    const label = `${isVideo(url) ? 'Video' : 'Photo'} ${place + 1} of ${urls.length} by ${author}`
    const photosBefore = urls.slice(0, place).filter(one => !isVideo(one)).length
    return (
      <View
        // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may be there twice
        key={place}
        style={{ width, height: width / ratio }}
      >
        {/* The others come when they are next. A player that begins without a size never shows its controls. */}
        {!width || Math.abs(place - index) > 1 ? null : isVideo(url) ? (
          <Video uri={url} label={label} fit="cover" style={styles.fill} />
        ) : (
          <Touchable aria-label={label} onPress={() => onOpenPhoto(photosBefore)} style={styles.fill}>
            <Photo
              uri={url}
              label=""
              onError={({ error }) => console.warn('Error loading feed image:', error)}
              style={styles.fill}
            />
          </Touchable>
        )}
      </View>
    )
  })

  return (
    <View
      style={{ width: '100%', aspectRatio: ratio }}
      onLayout={event => setWidth(event.nativeEvent.layout.width)}
    >
      <ScrollView
        ref={strip}
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={event => {
          if (width) setIndex(Math.round(event.nativeEvent.contentOffset.x / width))
        }}
      >
        {pages}
      </ScrollView>
      {urls.length > 1 && <Dots count={urls.length} current={index} />}
      {isWide && index > 0 && (
        <IconButton
          icon="chevron-back"
          label="Previous"
          color="#FFFFFF"
          onPress={() => show(index - 1)}
          style={[styles.arrow, { left: 12 }]}
        />
      )}
      {isWide && index < urls.length - 1 && (
        <IconButton
          icon="chevron-forward"
          label="Next"
          color="#FFFFFF"
          onPress={() => show(index + 1)}
          style={[styles.arrow, { right: 12 }]}
        />
      )}
    </View>
  )
}

const Dots = ({ count, current }: { count: number; current: number }) => (
  <View style={styles.dots}>
    {Array.from({ length: count }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: dots have nothing but their place
      <View key={place} style={[styles.dot, place === current && styles.current]} />
    ))}
  </View>
)

const styles = StyleSheet.create({
  fill: { position: 'absolute', inset: 0 },
  dots: {
    position: 'absolute',
    bottom: 12,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 8,
    paddingVertical: 5,
    borderRadius: radius.round,
    backgroundColor: '#00000066',
    pointerEvents: 'none',
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#FFFFFF99' },
  current: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#FFFFFF' },
  arrow: { position: 'absolute', top: '50%', marginTop: -22, backgroundColor: '#00000080' },
})
