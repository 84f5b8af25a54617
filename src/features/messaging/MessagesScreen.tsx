/*
 * Puts the ask bar and the stories above the list of conversations, in its header, so they belong
 * to the list and not to a fixed part above it. The list and the ask bar share one way to open a
 * conversation.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { StatusStoriesBar } from '#/features/stories/StatusStoriesBar'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Screen } from '#/ui/Screen'
import { Touchable } from '#/ui/Touchable'
import { mix, useTheme } from '#/ui/theme'
import { AskBar } from './AskBar'
import { ConversationList } from './ConversationList'

function FeedButton() {
  const { tones } = useTheme()
  return (
    <Touchable aria-label="Open feed" onPress={() => router.navigate('/(tabs)/feed')} style={styles.feed}>
      <Rings size={24} color={tones.primary.fill} softColor={mix(tones.surface, tones.primary.fill, 0.45)} />
    </Touchable>
  )
}

/**
 * Pushes a new screen, so going back returns to this list. Made outside the component, it stays
 * the same function on every render.
 */
const openConversation = (id: string) => router.push(`/messages/${id}`)

export const MessagesScreen = () => (
  <Screen title="Messages" tab fixed actions={<FeedButton />}>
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

/**
 * The pressable area is TOUCH wide and high, whatever the size of the rings drawn in its middle.
 */
const styles = StyleSheet.create({
  feed: {
    width: TOUCH,
    height: TOUCH,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
