import { router } from 'expo-router'
import { Screen } from '#/ui/Screen'
import { AskBar } from './AskBar'
import { ConversationList } from './ConversationList'

const openConversation = (id: string) => router.push(`/messages/${id}`)

export const MessagesScreen = () => (
  <Screen title="Messages" tab fixed>
    <ConversationList onOpen={openConversation} header={<AskBar onOpen={openConversation} />} />
  </Screen>
)
