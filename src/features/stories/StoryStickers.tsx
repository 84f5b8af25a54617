import { Image } from 'expo-image'
import { reachable } from '#/lib/reachable'
import type { StatusSticker } from './story'

/** Width and height of a sticker of size 1. */
export const STICKER = 80

export const stickerPlace = (x: number, y: number) =>
  ({
    position: 'absolute',
    left: `${x * 100}%`,
    top: `${y * 100}%`,
    width: STICKER,
    height: STICKER,
    marginLeft: -STICKER / 2,
    marginTop: -STICKER / 2,
  }) as const

/** The stickers on a story, the lowest first, over the place where they were put. */
export const StoryStickers = ({ stickers }: { stickers: StatusSticker[] }) =>
  stickers.map(({ id, sticker_image_url, position_x, position_y, scale, rotation }) => (
    <Image
      key={id}
      source={reachable(sticker_image_url)}
      contentFit="contain"
      accessibilityLabel="Sticker"
      style={[
        stickerPlace(position_x, position_y),
        { transform: [{ rotate: `${rotation}deg` }, { scale: scale || 1 }] },
      ]}
    />
  ))
