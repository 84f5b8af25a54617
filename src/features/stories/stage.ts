import { useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'

export interface Size {
  width: number
  height: number
}

/** Width by height. A story is as narrow in a wide window as on a phone. */
const NARROWEST = 9 / 16
/** A photo's or video's frame has this shape everywhere, so that what is laid over it stays where it was put. */
const FRAME = 2 / 3
const FRAME_SHARE = 0.7

/** The room that a story has in its screen, and the frame for a photo or video in its middle. */
export function useStage() {
  const [room, setRoom] = useState<Size>()
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width, height } = nativeEvent.layout
    // While a phone's keyboard is up, the story keeps its size.
    setRoom(before =>
      before && before.width === width && before.height > height ? before : { width, height },
    )
  }
  if (!room) return { onLayout, stage: undefined, frame: undefined }
  const isPhone = room.width / room.height < 0.7
  const stage = { width: isPhone ? room.width : room.height * NARROWEST, height: room.height }
  return { onLayout, stage, frame: frameIn(stage) }
}

/** The frame for a photo or video in a story of this size. */
export function frameIn(stage: Size): Size {
  const width = Math.min(stage.width, stage.height * FRAME_SHARE * FRAME)
  return { width, height: width / FRAME }
}
