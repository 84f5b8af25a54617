/*
 * Shows the device's newest photos and videos in a grid of three columns and hands the chosen one
 * to `onChoose`. Two queries, one for media and one for albums, first pass through `mayRead` and
 * then through `readable`, which drops single items that fail. Choosing an album changes the key
 * of the media query and so loads the grid anew. A pressed tile goes to `takeAsset`, which
 * converts photos and checks the size of videos before they are passed on.
 */
import { useQuery } from '@tanstack/react-query'
import { File } from 'expo-file-system'
import { Image } from 'expo-image'
import {
  Album,
  AssetField,
  getPermissionsAsync,
  MediaType,
  Query,
  requestPermissionsAsync,
} from 'expo-media-library'
import { useEffect, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { fitsUpload, preparePhoto, sayTooLarge, sayUnreadable } from '#/lib/media'
import { Icon } from '#/ui/Icon'
import { ListRow } from '#/ui/ListRow'
import { column, space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { type ChosenMedia, handleSelectMedia } from './chooseMedia'

export interface MediaGalleryProps {
  /**
   * For a photo, `uri` is that of the redrawn picture, not of the asset on the device.
   */
  onChoose: (uri: string, kind: ChosenMedia['kind']) => void
}

/**
 * Counts assets before they are read, so damaged ones use up places and the grid may show fewer.
 */
const MOST = 100

interface GalleryAsset extends ChosenMedia {
  id: string
  width: number
  height: number
}

interface AlbumChoice {
  id: string
  title: string
}

/**
 * The permission question now open, if there is one. It lives outside the component because both
 * queries have to share it.
 */
let asking: Promise<boolean> | undefined

/**
 * Whoever let the app see some photos only counts as having agreed; asked again, they would have to choose these photos
 * anew. Who asks at the same time hears the same answer.
 */
function mayRead() {
  // Cleared after success and failure alike, so that a later load checks the permission again
  // instead of reusing an old answer.
  asking ??= askToRead().finally(() => {
    asking = undefined
  })
  return asking
}

async function askToRead() {
  // The present state is read first; the request, which may open a dialog, follows when that says
  // no.
  const { granted } = await getPermissionsAsync(false, ['photo', 'video'])
  return granted || (await requestPermissionsAsync(false, ['photo', 'video'])).granted
}

/** Leaves out what can't be read: a damaged file doesn't hide the others. Throws when nothing can be. */
async function readable<Item, Result>(items: Item[], read: (item: Item) => Promise<Result>) {
  // `allSettled` waits for every item and keeps their order, so the newest still come first after
  // the failed ones are left out.
  const results = await Promise.allSettled(items.map(read))
  const found = results.flatMap(result => (result.status === 'fulfilled' ? [result.value] : []))
  const failed = results.find(result => result.status === 'rejected')
  // With 5 items of which 3 were read, this says 2 and gives the first failure's reason.
  if (failed) console.warn(`${results.length - found.length} of the device's media not read:`, failed.reason)
  // An empty list has no failure and comes back empty; it takes at least one failure and no
  // success to throw.
  if (failed && !found.length) throw failed.reason
  return found
}

/** The newest photos and videos; null when the member doesn't let the app see them. */
async function loadMediaAssets(albumId: string | undefined) {
  // Null stands for a refusal, while an empty array means that there is nothing to show. The
  // component alerts on null alone.
  if (!(await mayRead())) return null
  const query = new Query()
    .within(AssetField.MEDIA_TYPE, [MediaType.IMAGE, MediaType.VIDEO])
    .orderBy({ key: AssetField.CREATION_TIME, ascending: false })
    .limit(MOST)
  const assets = await (albumId ? query.album(new Album(albumId)) : query).exe()
  return readable(assets, async (asset): Promise<GalleryAsset> => {
    const { uri, mediaType, duration, width, height } = await asset.getInfo()
    const isVideo = mediaType === MediaType.VIDEO
    // The division turns milliseconds into seconds: 12400 becomes 12.4 and is shown as 12s.
    // Without a duration it is 0.
    const seconds = (duration ?? 0) / 1000
    return { id: asset.id, uri, kind: isVideo ? 'video' : 'photo', seconds, width, height }
  })
}

async function loadAlbums(): Promise<AlbumChoice[]> {
  // A refusal gives an empty list here and not null, since the media query already tells the
  // member.
  if (!(await mayRead())) return []
  return readable(await Album.getAll(), async album => ({ id: album.id, title: await album.getTitle() }))
}

/** Photos are drawn anew like those of every other picker: not each phone's format can be seen elsewhere. */
async function takeAsset(asset: GalleryAsset, choose: MediaGalleryProps['onChoose']) {
  try {
    if (asset.kind === 'photo') {
      const file = { ...asset, kind: 'photo', type: 'image/jpeg', extension: 'jpg' } as const
      // A failed conversion becomes null and gets its own message, instead of the general one in
      // the catch below.
      const photo = await preparePhoto(file).catch(() => null)
      if (photo) choose(photo.uri, 'photo')
      else sayUnreadable()
    } else if (fitsUpload(new File(asset.uri).size)) handleSelectMedia(asset, choose)
    else sayTooLarge()
  } catch (error) {
    console.error('Story media not taken:', error)
    alert('Error', 'Failed to select media. Please try again.')
  }
}

/** The device's newest photos and videos, of all albums or of one. */
export function MediaGallery({ onChoose }: MediaGalleryProps) {
  const [album, setAlbum] = useState<AlbumChoice>()
  const [isChoosing, setChoosing] = useState(false)
  const { width } = useWindowDimensions()
  // At a window width of 390, if the column isn't narrower, a cell is (390 - 48) / 3 = 114. Three
  // cells and the two gaps of 4 then take 350.
  const cell = (Math.min(width, column.regular) - 48) / 3

  // The album's id is part of the key, so each album has its own cached result; undefined stands
  // for all albums. With a stale time of 0, photos taken since are found when the gallery opens
  // again, and without retries a failure is reported at once.
  const { data: assets, error } = useQuery({
    queryKey: ['device', 'media', album?.id],
    queryFn: () => loadMediaAssets(album?.id),
    staleTime: 0,
    retry: false,
  })
  const { data: albums = [] } = useQuery({ queryKey: ['device', 'albums'], queryFn: loadAlbums })

  // While loading, `assets` is undefined, which must not count as a refusal. As an effect, the
  // alert comes once per change of the result and not with each render.
  useEffect(() => {
    if (assets === null) {
      alert('Permission Required', 'We need access to your photos and videos to create stories.')
    }
  }, [assets])
  useEffect(() => {
    if (error) alert('Error', 'Failed to load photos. Please try again.')
  }, [error])

  // Called without an album, it goes back to all of them.
  const choose = (next?: AlbumChoice) => {
    setAlbum(next)
    setChoosing(false)
  }
  // With no album chosen, both ids are undefined and the checkmark stands at the first row.
  const choice = (title: string, next?: AlbumChoice) => (
    <ListRow
      key={next?.id ?? 'all'}
      title={title}
      trailing={album?.id === next?.id ? <Icon name="checkmark" /> : null}
      onPress={() => choose(next)}
    />
  )

  return (
    <>
      <Touchable onPress={() => setChoosing(true)} style={styles.album}>
        <Text variant="strong">{album?.title ?? 'Gallery'}</Text>
        <Icon name="chevron-down" size={18} />
      </Touchable>
      <View style={styles.grid}>
        {assets?.map(asset => (
          <Touchable
            key={asset.id}
            aria-label={asset.kind === 'video' ? `Video, ${Math.round(asset.seconds)} seconds` : 'Photo'}
            onPress={() => takeAsset(asset, onChoose)}
            style={{ width: cell, height: cell }}
          >
            <Image source={asset.uri} contentFit="cover" accessibilityLabel="" style={styles.picture} />
            {asset.kind === 'video' && (
              <Text variant="caption" color="white" style={styles.length}>
                {Math.round(asset.seconds)}s
              </Text>
            )}
          </Touchable>
        ))}
      </View>
      <Sheet visible={isChoosing} title="Select Album" onClose={() => setChoosing(false)}>
        <View>
          {choice('All Photos & Videos')}
          {albums.map(one => choice(one.title, one))}
        </View>
      </Sheet>
    </>
  )
}

/**
 * A function although its answer is fixed, so that callers can use it like the one for browsers,
 * which has to ask the device.
 */
export const hasCamera = () => true

const styles = StyleSheet.create({
  album: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    minHeight: 44,
  },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  picture: { width: '100%', height: '100%' },
  length: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: space.xs,
    backgroundColor: '#00000099',
  },
})
