/*
 * Shows each video in full width, and beneath them the photos as small squares inside one
 * touchable area. A press anywhere on the squares opens PhotoViewer with all photos. With no
 * photos there is no touchable area.
 */
import { useState } from 'react'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { PhotoViewer } from '#/ui/PhotoViewer'
import { Touchable } from '#/ui/Touchable'
import { Video } from '#/ui/Video'

interface Props {
  /**
   * Each address is also the React key of its picture, so one list must not hold the same address
   * twice.
   */
  photos: readonly string[]
  videos: readonly string[]
  author: string
}

/** The photos and videos of something that staff decide about. */
export function ReviewedMedia({ photos, videos, author }: Props) {
  // The viewer is mounted while this is true and gone otherwise, so each opening starts afresh.
  const [isViewing, setViewing] = useState(false)
  return (
    <>
      {videos.map(uri => (
        <Video
          key={uri}
          uri={uri}
          label={`Video by ${author}`}
          style={{ width: '100%', height: 320, borderRadius: radius.m, overflow: 'hidden' }}
        />
      ))}
      {photos.length > 0 && (
        <Touchable
          aria-label={`View ${photos.length} photos by ${author}`}
          onPress={() => setViewing(true)}
          style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}
        >
          {photos.map(uri => (
            <Photo key={uri} uri={uri} label="" style={{ width: 96, height: 96, borderRadius: radius.m }} />
          ))}
        </Touchable>
      )}
      {isViewing && (
        <PhotoViewer photos={photos} label={`Photos by ${author}`} onClose={() => setViewing(false)} />
      )}
    </>
  )
}
