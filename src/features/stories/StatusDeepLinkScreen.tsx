import { useQuery } from '@tanstack/react-query'
import { type Href, router, useLocalSearchParams } from 'expo-router'
import { View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { isId } from '#/lib/newId'
import { supabase } from '#/lib/supabase'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { radius } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { Video } from '#/ui/Video'
import { useStoryFile } from './storyFiles'

async function readStatus(id: string) {
  const { data, error } = isId(id)
    ? await supabase
        .from('statuses')
        .select('user_id, text_content, content_type, media_path')
        .eq('id', id)
        .maybeSingle()
    : { data: null, error: null }
  if (error) throw new Error(reasonOf(error, 'Failed to load status'))
  if (!data) throw new Error('Status not found')
  return data
}

/** One story from a link. */
export function StatusDeepLinkScreen() {
  const id = useLocalSearchParams<{ statusId: string }>().statusId?.trim() ?? ''
  const { data: status, error } = useQuery({
    queryKey: ['stories', 'linked', id],
    queryFn: () => readStatus(id),
    enabled: id !== '',
    retry: false,
  })
  const address = useStoryFile(status?.media_path)

  const content = () => {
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
    const frame = { width: '100%', aspectRatio: 9 / 16, borderRadius: radius.l, overflow: 'hidden' } as const
    return (
      <>
        {status.text_content ? <Text>{status.text_content}</Text> : null}
        {address &&
          (status.content_type === 'video' ? (
            <Video uri={address} label="Story" style={frame} />
          ) : (
            <Photo uri={address} label="Story" style={frame} />
          ))}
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
