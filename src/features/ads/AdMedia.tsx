import type { Advertisement } from '#/state/records'
import { radius } from '#/ui/metrics'
import { Video } from '#/ui/Video'
import { AdPicture } from './AdPicture'

/** An ad's picture, or the first one of its video, for those who look after it. */
export function AdMedia({ ad }: { ad: Advertisement }) {
  if (!ad.imageUrl) return null
  if (ad.type === 'video') {
    return (
      <Video
        uri={ad.imageUrl}
        label={`Ad: ${ad.title}`}
        style={{ height: 200, borderRadius: radius.m, overflow: 'hidden' }}
      />
    )
  }
  return <AdPicture ad={ad} height={180} style={{ borderRadius: radius.m, overflow: 'hidden' }} />
}
