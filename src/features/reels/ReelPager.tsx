/*
 * Lays reels and ads out as pages of equal height and decides what each may do. Scrolling sets the
 * place, the place gives the current reel, and that together with focus, blocking and a covering
 * ad makes the situation from which playbackIn derives the playback. Each ReelPage then gets its
 * own command from commandFor. Sound and the caption being edited are also held here, above the
 * pages, because pages lose their content when they are scrolled away.
 */
import { useIsFocused, usePathname } from 'expo-router'
import { lazy, Suspense, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSmartAds } from '#/features/ads/useSmartAds'
import { useLinkedItem } from '#/features/links/useLinkedItem'
import { maySound } from '#/lib/maySound'
import type { Reel } from '#/state/records'
import { useApp } from '#/state/store'
import type { CaptionEdit } from './CaptionEditor'
import { pagesOf } from './pages'
import { commandFor, isDoubleTap, type Playback, playbackIn, type Tap } from './playback'
import { ReelAdPage, ReelCardAd } from './ReelAds'
import { ReelPage } from './ReelPage'
import { useOverlayAds } from './useOverlayAds'
import { usePagingKeys } from './usePagingKeys'
import { usePlace } from './usePlace'

const ReelVideoAd = lazy(() => import('./ReelVideoAd'))

const MOST_ADS = 10
/** Players are costly: besides the page in view, only those next to it have theirs. */
const NEAR = 1

/** Where nothing may start by itself: a screen or sheet that must be answered first is over everything. */
function usePlaybackBlocked() {
  const path = usePathname()
  const legal = useApp(state => state.legalAcceptanceStatus)
  // Missing documents block, and so do those to be accepted again. A status that hasn't loaded, or
  // one that names no document, doesn't block.
  const isUnanswered =
    legal &&
    !legal.hasAllRequired &&
    (legal.missingDocuments.length > 0 || legal.needsReAcceptance.length > 0)
  return path === '/onboarding' || Boolean(isUnanswered)
}

interface Props {
  reels: Reel[]
  height: number
  /** Of the reels themselves; in a wide window there is room beside them. */
  width: number
}

/** One reel above the other. Only the one that the member looks at plays. */
export function ReelPager({ reels, height, width }: Props) {
  const { ads, countImpression } = useSmartAds('reels', MOST_ADS)
  const pages = pagesOf(reels, ads)
  const { place, setPlace, scroller, follow } = usePlace(pages, height)
  // Looks the reel up by page key, so pagesOf has to use a reel's id as its key. The index counts
  // pages, ads included, and not reels.
  useLinkedItem('reel', reels.length > 0, reelId =>
    setPlace({ key: reelId, index: pages.findIndex(page => page.key === reelId) }),
  )

  const page = pages[place.index]
  // Null on an ad's page and when there is no page at this index, so then no reel counts as
  // current.
  const current = page && 'reel' in page ? page.reel.id : null
  const { videoAd, cardAd, closeVideo, dismissCard } = useOverlayAds(reels, current, ads)

  const isFocused = useIsFocused()
  const isBlocked = usePlaybackBlocked()
  // Pages are exactly one height apart: from index 2 with a height of 800, a step of 1 scrolls to
  // 2400.
  usePagingKeys(scroller, isFocused, step =>
    scroller.current?.scrollTo({ y: (place.index + step) * height, animated: true }),
  )
  const situation = { current, isFocused, isBlocked, covered: videoAd?.reelId ?? null }
  const [held, setPlayback] = useState<Playback>({ ...situation, tapped: null })
  const playback = playbackIn(held, situation)
  // Set during rendering, so React renders again at once and no page is shown with an outdated
  // command. This settles only if playbackIn returns the very object it was given when nothing has
  // changed; a new object each time would loop.
  if (playback !== held) setPlayback(playback)

  // One setting for all reels, so turning the sound on lasts while the member scrolls on.
  const [isMuted, setMuted] = useState(() => !maySound())
  const [edit, setEdit] = useState<CaptionEdit | null>(null)

  // A ref, since nothing drawn depends on it.
  const lastTap = useRef<Tap | null>(null)
  const handleVideoPress = (reelId: string, isPlaying: boolean) => {
    const tap = { reelId, at: Date.now() }
    if (isDoubleTap(lastTap.current, tap)) {
      // Forgotten after a pair, so a quick third tap starts a new pair instead of liking again.
      // The second tap leaves playback as the first one set it.
      lastTap.current = null
      void useApp.getState().toggleReelLike(reelId)
      return
    }
    lastTap.current = tap
    setPlayback({ ...playback, tapped: isPlaying ? 'pause' : 'play' })
  }

  const reelPage = (reel: Reel) => (
    <ReelPage
      reel={reel}
      command={commandFor(reel.id, playback)}
      isMuted={isMuted}
      onMute={() => setMuted(!isMuted)}
      onPressVideo={isPlaying => handleVideoPress(reel.id, isPlaying)}
      edit={edit?.reelId === reel.id ? edit : null}
      onEdit={setEdit}
      cover={
        videoAd?.reelId === reel.id && (
          <Suspense fallback={null}>
            <ReelVideoAd
              overlay={videoAd}
              isSeen={isFocused && reel.id === current}
              onClose={closeVideo}
              countImpression={countImpression}
            />
          </Suspense>
        )
      }
      overlay={
        cardAd?.reelId === reel.id && (
          <ReelCardAd overlay={cardAd} onSkip={dismissCard} countImpression={countImpression} />
        )
      }
    />
  )

  // Every page keeps its full height even when empty, so offsets stay index times height. With
  // place 5 only pages 4, 5 and 6 have content, and leaving that range unmounts a page's player.
  return (
    <ScrollView
      ref={scroller}
      pagingEnabled
      decelerationRate="fast"
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={follow}
      keyboardShouldPersistTaps="handled"
      style={styles.pager}
    >
      {pages.map((each, index) => (
        <View key={each.key} style={{ height, width, alignSelf: 'center', overflow: 'hidden' }}>
          {Math.abs(index - place.index) <= NEAR &&
            ('reel' in each ? (
              reelPage(each.reel)
            ) : (
              <ReelAdPage
                ad={each.ad}
                isSeen={isFocused && index === place.index}
                countImpression={countImpression}
              />
            ))}
        </View>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({ pager: { flex: 1, backgroundColor: '#000000' } })
