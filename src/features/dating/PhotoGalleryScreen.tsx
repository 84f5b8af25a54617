/*
 * Shows photos full screen, one a page, with all it needs read from the route's parameters. The
 * photos are worked out first, because the starting page is clamped to their number; name and age
 * are joined into one heading for the screen title, the header and the label of the pages.
 * PhotoPages calls the child function with the current place and a `show` function, and the
 * counter, arrows and dots are drawn from these, so no page state is kept here.
 */
import { useLocalSearchParams } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { EmptyState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { radius, space, TOUCH } from '#/ui/metrics'
import { PhotoPages } from '#/ui/PhotoPages'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useInsets } from '#/ui/useInsets'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { photosIn } from './galleryPhotos'

/** The photos that came with the address, one a page. */
export function PhotoGalleryScreen() {
  // Parameters of a route arrive as text and may be absent, hence the parsing below.
  const params = useLocalSearchParams<{
    photos?: string
    initialIndex?: string
    userName?: string
    userAge?: string
  }>()
  const photos = photosIn(params.photos)
  // Keeps the index within 0 and length - 1. Text that is no number parses to NaN, which `|| 0`
  // turns into the first page. With 3 photos '7' gives 2 and '-1' gives 0. Without photos length -
  // 1 would be -1, so the inner max holds the upper bound at 0.
  const start = Math.min(
    Math.max(Number.parseInt(params.initialIndex ?? '', 10) || 0, 0),
    Math.max(photos.length - 1, 0),
  )
  // NaN when missing or not a number. NaN is falsy, so the heading then has the name alone.
  const age = Number.parseInt(params.userAge ?? '', 10)
  // 'Ada' and '29' give 'Ada, 29'. An age without a name is not shown.
  const name = params.userName && (age ? `${params.userName}, ${age}` : params.userName)

  // These hooks stand before the early return, as React needs the same hooks in the same order on
  // each render.
  const insets = useInsets()
  useScreenTitle(name || 'Photos')

  if (photos.length === 0) {
    return (
      <Screen title="Photos">
        <EmptyState icon="image-outline" tone="neutral" title="No photos yet" />
      </Screen>
    )
  }
  return (
    <View role="main" style={styles.screen}>
      <PhotoPages photos={photos} start={start} label={name || 'Photo'}>
        {(place, show) => (
          <>
            <View style={[styles.header, { paddingTop: insets.top + space.s }]}>
              <IconButton icon="close" label="Close" color="#FFFFFF" onPress={goBack} style={styles.button} />
              <View style={styles.titles}>
                {name && (
                  <Text variant="strong" color="white" numberOfLines={1}>
                    {name}
                  </Text>
                )}
                <Text variant="small" color="white">
                  {place + 1} / {photos.length}
                </Text>
              </View>
              <View style={{ width: TOUCH }} />
            </View>
            {place > 0 && (
              <IconButton
                icon="chevron-back"
                label="Previous"
                color="#FFFFFF"
                onPress={() => show(place - 1)}
                style={[styles.button, styles.step, { left: space.m }]}
              />
            )}
            {place < photos.length - 1 && (
              <IconButton
                icon="chevron-forward"
                label="Next"
                color="#FFFFFF"
                onPress={() => show(place + 1)}
                style={[styles.button, styles.step, { right: space.m }]}
              />
            )}
            {photos.length > 1 && (
              <View style={[styles.dots, { bottom: insets.bottom + space.xl }]}>
                {photos.map((uri, index) => (
                  <View key={uri} style={[styles.dot, index === place && styles.current]} />
                ))}
              </View>
            )}
          </>
        )}
      </PhotoPages>
    </View>
  )
}

/**
 * Header, arrows and dots are positioned absolutely, to lie over the photo. `step` starts at half
 * the height and moves up by half of TOUCH, which centres a button of that height. The dots take
 * no touches, so a swipe that starts on them reaches the photo.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  header: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.m,
    paddingBottom: space.s,
    backgroundColor: '#00000080',
  },
  titles: { flex: 1, alignItems: 'center' },
  button: { backgroundColor: '#00000099' },
  step: { position: 'absolute', top: '50%', marginTop: -TOUCH / 2 },
  dots: { position: 'absolute', alignSelf: 'center', flexDirection: 'row', gap: 6, pointerEvents: 'none' },
  dot: { width: 8, height: 8, borderRadius: radius.round, backgroundColor: '#FFFFFF80' },
  current: { width: 24, backgroundColor: '#FFFFFF' },
})
