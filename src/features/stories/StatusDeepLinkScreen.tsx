/*
 * Opens a single story by the id in its link and shows it without playing it. The id goes through
 * a query that ends in a story or an error, and the screen picks between the error, loading and
 * story views from that. From the story the reader can go on to all the stories of its owner.
 */
import { useQuery } from '@tanstack/react-query'
import { type Href, router, useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { isId } from '#/lib/newId'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { radius } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { StoryContent } from './StoryContent'
import { frameIn, type Size } from './stage'
import type { StatusRecord } from './story'
import { readStory } from './userStories'

async function readStatus(id: string) {
  // A malformed id skips the request and ends as "Status not found", like a story that isn't
  // there.
  const story = isId(id)
    ? await readStory(id).catch(error => {
        // The message is drawn on the screen, so the failure is turned into words here.
        throw new Error(reasonOf(error, 'Failed to load status'))
      })
    : null
  if (!story) throw new Error('Status not found')
  return story
}

/** The story as its owner made it, standing still. */
function SharedStory({ story }: { story: StatusRecord }) {
  // Unknown until the first layout. The content waits for it, since its frame is reckoned from the
  // measured box.
  const [size, setSize] = useState<Size>()
  return (
    <View
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
      style={{
        width: '100%',
        aspectRatio: 9 / 16,
        borderRadius: radius.l,
        overflow: 'hidden',
        backgroundColor: '#000000',
      }}
    >
      {size && (
        <StoryContent
          story={story}
          frame={frameIn(size)}
          isPlaying={false}
          entry={undefined}
          hasControls
          onReady={() => {}}
        />
      )}
    </View>
  )
}

/** One story from a link. */
export function StatusDeepLinkScreen() {
  const id = useLocalSearchParams<{ statusId: string }>().statusId?.trim() ?? ''
  const { data: status, error } = useQuery({
    queryKey: ['stories', 'linked', id],
    // Not run for an empty id, which leaves the query without data or error.
    queryFn: () => readStatus(id),
    enabled: id !== '',
    retry: false,
  })

  const content = () => {
    // Must come before the loading check: with an empty id the query never starts, and the screen
    // would go on loading for good.
    if (!id || error) {
      return (
        <EmptyState
          icon="unlink-outline"
          title="Couldn’t open status"
          text={error?.message ?? 'Missing status id'}
          action={<Button title="Go Home" onPress={() => router.replace('/(tabs)/home')} />}
        />
      )
    }
    if (!status) return <Loading label="Loading status…" />
    return (
      <>
        <SharedStory story={status} />
        <View>
          <Button
            title="Open Status Feed"
            onPress={() => router.replace(`/status/${status.user_id}` as Href)}
          />
        </View>
      </>
    )
  }
  return (
    <Screen title="Status" width="narrow">
      {content()}
    </Screen>
  )
}
