/*
 * Opens a single reel from a link, apart from the feed. The id from the route goes to
 * useSharedItem together with readReel, and SharedItemScreen gets the resulting query and calls
 * its child with the loaded item. ReelCard then draws the film, caption and reactions.
 */
import { router, useLocalSearchParams } from 'expo-router'
import { StyleSheet, useWindowDimensions } from 'react-native'
import { Reactions } from '#/features/links/Reactions'
import { SharedItemScreen } from '#/features/links/SharedItemScreen'
import { useReactions } from '#/features/links/useReactions'
import { found, inTime, useSharedItem } from '#/features/links/useSharedItem'
import { supabase } from '#/lib/supabase'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { ListRow } from '#/ui/ListRow'
import { radius } from '#/ui/metrics'
import { Video } from '#/ui/Video'

const LIMIT_MS = 12_000

async function readReel(id: string) {
  // The users table is joined through the named foreign key and renamed to author. maybeSingle
  // gives null for an id without a row instead of an error, and found receives that result once
  // inTime has let it through within 12 seconds.
  const request = supabase
    .from('reels')
    .select('id, caption, video_url, author:users!reels_user_id_fkey(full_name, profile_picture)')
    .eq('id', id)
    .maybeSingle()
  return found(await inTime(request, LIMIT_MS), 'reel')
}

/**
 * Derived from the query, so a column added to or dropped from the select changes this type as
 * well.
 */
type SharedReel = Awaited<ReturnType<typeof readReel>>

/** One reel from a shared link, for members and visitors. */
export function ReelDeepLinkScreen() {
  const params = useLocalSearchParams<{ reelId: string }>()
  const id = params.reelId?.trim() ?? ''
  const reel = useSharedItem('reel', id, readReel)
  return (
    <SharedItemScreen kind="reel" id={id} query={reel} width="narrow">
      {item => <ReelCard reel={item} />}
    </SharedItemScreen>
  )
}

function ReelCard({ reel }: { reel: SharedReel }) {
  const reactions = useReactions('reel', reel.id)
  // The film takes 60 percent of the window's height and its width follows from the 9:16 ratio: a
  // window 800 high gives 480 by 270.
  const { height } = useWindowDimensions()
  // Covers both a missing author row and an empty name.
  const author = reel.author?.full_name || 'User'
  return (
    <Card>
      <ListRow title={author} leading={<Avatar name={author} uri={reel.author?.profile_picture} />} />
      {reel.video_url && (
        <Video
          uri={reel.video_url}
          label={`Reel by ${author}`}
          style={[styles.video, { height: height * 0.6 }]}
        />
      )}
      {reel.caption && <LinkifiedText>{reel.caption}</LinkifiedText>}
      <Reactions
        kind="reel"
        item={{ id: reel.id, text: reel.caption ?? '', author }}
        reactions={reactions}
        onComment={() => router.dismissTo({ pathname: '/(tabs)/reels', params: { reelId: reel.id } })}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  // Upright like the phones that film them, with room for what is under it.
  video: {
    maxWidth: '100%',
    aspectRatio: 9 / 16,
    alignSelf: 'center',
    borderRadius: radius.m,
    overflow: 'hidden',
  },
})
