/*
 * Shows a dating profile's photos or videos as a grid of three columns, with a switch that also
 * tells how many there are of each. A press opens the gallery at that photo, or the player with
 * that video. Only the switch is state; the media come from the profile passed in.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Badge } from '#/ui/Badge'
import { EmptyState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import type { DatingProfile, DatingVideo } from './datingProfiles'

/** 65 seconds are "1:05". */
const lengthOf = (seconds: number) => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

export function MediaGrid({ profile }: { profile: DatingProfile }) {
  const { photos, videos, user } = profile
  const [shown, setShown] = useState<'photos' | 'videos'>('photos')

  // Route parameters travel as text, so the photos go as JSON and the position as a string. The
  // position counts from zero in that same array, so the order must not change between the grid
  // and this call.
  const openPhoto = (place: number) =>
    router.push({
      pathname: '/dating/photo-gallery',
      params: {
        photos: JSON.stringify(photos),
        initialIndex: String(place),
        userName: user?.full_name ?? '',
      },
    })
  const openVideo = ({ video_url }: DatingVideo) =>
    router.push({ pathname: '/dating/video-player', params: { videoUrl: video_url } })

  // The pictures have empty labels because the tile around them already says what it opens,
  // counting from 1. A video without a length, or with a length of 0, gets neither the caption nor
  // the time in its label. Boolean matters there: a bare 0 before && would itself be rendered, and
  // React Native refuses text outside a Text.
  return (
    <>
      <Segmented
        label="Show"
        options={[
          { value: 'photos', title: `Photos (${photos.length})` },
          { value: 'videos', title: `Videos (${videos.length})` },
        ]}
        value={shown}
        onChange={setShown}
      />
      {shown === 'photos' &&
        (photos.length > 0 ? (
          <View style={styles.grid}>
            {photos.map(({ id, photo_url, is_primary }, place) => (
              <Touchable
                key={id}
                aria-label={`Open photo ${place + 1}${is_primary ? ', main' : ''}`}
                onPress={() => openPhoto(place)}
                style={styles.tile}
              >
                <Photo uri={photo_url} label="" style={styles.picture} />
                {is_primary && (
                  <View style={styles.main}>
                    <Badge title="Main" tone="primary" />
                  </View>
                )}
              </Touchable>
            ))}
          </View>
        ) : (
          <EmptyState icon="image-outline" tone="neutral" title="No photos yet" />
        ))}
      {shown === 'videos' &&
        (videos.length > 0 ? (
          <View style={styles.grid}>
            {videos.map((video, place) => (
              <Touchable
                key={video.id}
                aria-label={`Play video ${place + 1}${video.duration_seconds ? `, ${lengthOf(video.duration_seconds)}` : ''}`}
                onPress={() => openVideo(video)}
                style={styles.tile}
              >
                <Photo uri={video.thumbnail_url} label="" style={styles.picture} />
                <View style={styles.dimmed}>
                  <Icon name="play-circle" size={40} color="#FFFFFF" />
                </View>
                {Boolean(video.duration_seconds) && (
                  <Text variant="caption" color="white" style={styles.length}>
                    {lengthOf(video.duration_seconds ?? 0)}
                  </Text>
                )}
              </Touchable>
            ))}
          </View>
        ) : (
          <EmptyState icon="videocam-outline" tone="neutral" title="No videos yet" />
        ))}
    </>
  )
}

/**
 * Space between two tiles. Each tile pads itself by half of it, and the grid's negative margin
 * takes the outer halves back, so the pictures line up with the content around them.
 */
const GAP = space.s

/**
 * Three tiles of 33.333% stay just under the full width, so the third doesn't wrap. Overlays are
 * placed from the tile's edge, not the picture's: the dimming is inset by the same half gap as the
 * padding, to cover the picture exactly, and the badge at a full gap sits half a gap inside it.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', margin: -GAP / 2 },
  tile: { width: '33.333%', aspectRatio: 1, padding: GAP / 2 },
  picture: { flex: 1, borderRadius: radius.m },
  main: { position: 'absolute', top: GAP, left: GAP },
  dimmed: {
    position: 'absolute',
    inset: GAP / 2,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.m,
    backgroundColor: '#00000059',
  },
  length: { position: 'absolute', right: GAP + 4, bottom: GAP + 2 },
})
