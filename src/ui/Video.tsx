import { lazy, Suspense } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import type { VideoFrameProps } from './VideoFrame'

interface Props extends VideoFrameProps {
  /** What it is, for screen readers. */
  label: string
  style?: StyleProp<ViewStyle>
}

// Most pages have no video: the player comes with the first one.
const VideoFrame = lazy(() => import('./VideoFrame'))

/** A video in the page, with the platform's own controls. It waits to be started. */
export const Video = ({ label, style, ...video }: Props) => (
  <View role="group" aria-label={label} style={[{ backgroundColor: '#000000' }, style]}>
    <Suspense fallback={null}>
      <VideoFrame {...video} />
    </Suspense>
  </View>
)
