/*
 * Shows a bottom sheet in which a member picks a pack and then a sticker from it. The pack list is
 * loaded first; the chosen pack, or else the first, decides which stickers the grid asks for.
 * Tapping a sticker hands it to the caller and then closes the sheet. Dragging the grip moves the
 * sheet through an animated offset, and the distance at release decides between closing and
 * springing back.
 */
import { useRef, useState } from 'react'
import {
  Animated,
  FlatList,
  type GestureResponderEvent,
  ScrollView,
  useWindowDimensions,
  View,
} from 'react-native'
import { EmptyState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { column, radius, shadow, space } from '#/ui/metrics'
import { nativeDriver } from '#/ui/nativeDriver'
import { Overlay } from '#/ui/Overlay'
import { Photo } from '#/ui/Photo'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'
import { grabbed } from './grabbed'
import { type Sticker, type StickerPack, useStickerPacks, useStickers } from './stickers'

interface Props {
  /**
   * False unmounts the whole picker, so each opening begins with the first pack and the sheet in
   * its resting place.
   */
  visible: boolean
  onClose: () => void
  /** Is followed by `onClose`. */
  onSelectSticker: (sticker: Sticker) => void
}

/** Where members choose one of the stickers that staff offer. */
export const StickerPicker = ({ visible, ...rest }: Props) => (visible ? <Picker {...rest} /> : null)

/**
 * Sets both the number of columns and the width of a cell, which must agree for a row to fill the
 * grid.
 */
const COLUMNS = 6
/** Pulled down by more than this share of its height, it closes. */
const CLOSING_SHARE = 0.3

function Picker({ onClose, onSelectSticker }: Omit<Props, 'visible'>) {
  const styles = useStyles()
  const insets = useInsets()
  // The sheet takes half the window, and the bottom inset is added on top of that in its style. In
  // a window 800 high this is 400, so a pull must exceed 120 to close.
  const height = useWindowDimensions().height / 2
  // One value for the life of the picker. Moving it with `setValue` shifts the sheet without
  // rendering the list again at each touch event.
  const [offset] = useState(() => new Animated.Value(0))
  // Where on the page the finger took hold. Set at the start of each drag, before any move reads
  // it.
  const pulledFrom = useRef(0)

  const packs = useStickerPacks()
  const [chosenId, setChosenId] = useState<string>()
  // Falls back to the first pack while nothing is chosen, and also if the chosen id is no longer
  // in the list. Undefined while packs load or when there are none.
  const pack = packs.data?.find(({ id }) => id === chosenId) ?? packs.data?.[0]

  // How far down the finger has gone, never below zero: from 500 to 540 gives 40, from 500 to 460
  // gives 0, so the sheet can't be lifted above its place. Page coordinates are used because the
  // grip itself moves along with the finger.
  const pulled = ({ nativeEvent }: GestureResponderEvent) =>
    Math.max(0, nativeEvent.pageY - pulledFrom.current)
  // Serves both a lifted finger and a drag taken over by something else, so an interrupted pull
  // can't leave the sheet hanging halfway.
  const release = (event: GestureResponderEvent) => {
    if (pulled(event) > height * CLOSING_SHARE) onClose()
    else
      Animated.spring(offset, {
        toValue: 0,
        tension: 65,
        friction: 11,
        useNativeDriver: nativeDriver,
      }).start()
  }

  // Just the grip answers drags, which leaves the pack row and the grid free to scroll.
  return (
    <Overlay label="Stickers" place="bottom" onClose={onClose}>
      <Animated.View
        style={[
          styles.sheet,
          { height: height + insets.bottom, paddingBottom: insets.bottom },
          { transform: [{ translateY: offset }] },
        ]}
      >
        <View
          onStartShouldSetResponder={() => true}
          onResponderGrant={event => {
            pulledFrom.current = event.nativeEvent.pageY
          }}
          onResponderMove={event => offset.setValue(pulled(event))}
          onResponderRelease={release}
          onResponderTerminate={release}
          style={[styles.grip, grabbed]}
        >
          <View style={styles.bar} />
        </View>
        {packs.data && packs.data.length > 0 && (
          <View>
            <ScrollView
              horizontal
              showsHorizontalScrollIndicator={false}
              contentContainerStyle={styles.packs}
            >
              {packs.data.map(one => (
                <PackTile
                  key={one.id}
                  pack={one}
                  isChosen={one === pack}
                  onPress={() => setChosenId(one.id)}
                />
              ))}
            </ScrollView>
          </View>
        )}
        {packs.isPending ? (
          <View style={styles.middle}>
            <Spinner size="large" />
            <Text color="secondary">Loading stickers...</Text>
          </View>
        ) : (
          <Stickers
            key={pack?.id}
            packId={pack?.id}
            onSelect={sticker => {
              // The sticker goes out before the close, so the caller has it by the time the picker
              // is taken away.
              onSelectSticker(sticker)
              onClose()
            }}
          />
        )}
      </Animated.View>
    </Overlay>
  )
}

interface TileProps {
  pack: StickerPack
  /**
   * True for the pack whose stickers are shown, also when it is merely the fallback and nobody has
   * tapped it.
   */
  isChosen: boolean
  onPress: () => void
}

function PackTile({ pack, isChosen, onPress }: TileProps) {
  const styles = useStyles()
  const { colors } = useTheme()
  return (
    <Touchable
      role="radio"
      aria-checked={isChosen}
      aria-label={pack.name}
      onPress={onPress}
      style={[styles.tile, isChosen && styles.chosen]}
    >
      {pack.iconUrl ? (
        <Photo uri={pack.iconUrl} label="" style={styles.icon} />
      ) : (
        <Icon name="happy-outline" size={28} color={colors.text.secondary} />
      )}
    </Touchable>
  )
}

/**
 * Keyed by pack where it is used, so another pack mounts a new grid that starts at its top.
 */
function Stickers({
  packId,
  onSelect,
}: {
  packId: string | undefined
  onSelect: (sticker: Sticker) => void
}) {
  const styles = useStyles()
  const { data: stickers, isFetching } = useStickers(packId)
  // Missing data and an empty list both end here. The fetching flag tells them apart: a spinner
  // while an answer may still come, the empty message afterwards.
  if (!stickers?.length) {
    return (
      <View style={styles.middle}>
        {isFetching ? (
          <Spinner size="large" />
        ) : (
          <EmptyState
            icon="happy-outline"
            tone="neutral"
            title="No stickers"
            text={packId ? 'This pack is empty' : 'No sticker packs found'}
          />
        )}
      </View>
    )
  }
  return (
    <FlatList
      data={stickers}
      numColumns={COLUMNS}
      keyExtractor={({ id }) => id}
      contentContainerStyle={styles.grid}
      renderItem={({ item }) => (
        <Touchable
          aria-label={item.name}
          onPress={() => onSelect(item)}
          style={styles.cell}
          activeStyle={styles.active}
        >
          <Photo uri={item.imageUrl} label="" contentFit="contain" style={styles.sticker} />
        </Touchable>
      )}
    />
  )
}

/**
 * Every tile has a transparent border of 2, so choosing one colours it without shifting its icon.
 * A cell's width is a sixth of the row, about 16.7%, so a last row with fewer stickers keeps their
 * size. The `1F` added to the secondary text colour is an opacity of about 12% and works only
 * behind a six-digit hex colour.
 */
const useStyles = themedStyles(({ tones, colors }) => ({
  sheet: {
    width: '100%',
    maxWidth: column.regular,
    alignSelf: 'center',
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
    backgroundColor: tones.surface,
    ...shadow.raised,
  },
  grip: { alignItems: 'center', paddingVertical: space.m },
  bar: { width: 40, height: 4, borderRadius: 2, backgroundColor: tones.control },
  packs: { gap: space.s, paddingHorizontal: space.l, paddingBottom: space.s },
  tile: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.m,
    borderWidth: 2,
    borderColor: 'transparent',
  },
  chosen: { borderColor: tones.primary.text, backgroundColor: tones.primary.tint },
  icon: { width: 40, height: 40, borderRadius: radius.s, backgroundColor: 'transparent' },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.m },
  grid: { paddingHorizontal: space.l, paddingBottom: space.l },
  cell: { width: `${100 / COLUMNS}%`, aspectRatio: 1, padding: space.xs, borderRadius: radius.m },
  active: { backgroundColor: `${colors.text.secondary}1F` },
  sticker: { width: '100%', height: '100%', backgroundColor: 'transparent' },
}))
