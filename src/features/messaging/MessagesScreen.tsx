import { router } from 'expo-router'
import { Screen } from '#/ui/Screen'
import { ConversationList } from './ConversationList'

export const MessagesScreen = () => (
  <Screen title="Messages" tab fixed>
    <ConversationList onOpen={id => router.push(`/messages/${id}`)} />
  </Screen>
)
