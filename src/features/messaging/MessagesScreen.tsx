import { router } from 'expo-router'
import { View } from 'react-native'
import { StatusStoriesBar } from '#/features/stories/StatusStoriesBar'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { AskBar } from './AskBar'
import { ConversationList } from './ConversationList'

const openConversation = (id: string) => router.push(`/messages/${id}`)

export const MessagesScreen = () => (
  <Screen title="Messages" tab fixed>
    <ConversationList
      onOpen={openConversation}
      header={
        <View style={{ paddingBottom: space.l }}>
          <AskBar onOpen={openConversation} />
          <StatusStoriesBar context="messenger" />
        </View>
      }
    />
  </Screen>
)
