/*
 * Checks that the reply bar keeps clear of the bottom inset of the phone. The viewer is real,
 * while its data, stage and neighbours are replaced, so only the layout around the bar is tested.
 */
import { render, screen, within } from '@testing-library/react-native'
import { StyleSheet } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { StatusViewerScreen } from './StatusViewerScreen'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
jest.mock('expo-router', () => ({
  useIsFocused: () => true,
  // Has to be an id that isId accepts, or the viewer would leave instead of playing.
  useLocalSearchParams: () => ({ userId: '6b1f0c52-3a1c-4f4e-9b53-0d5a2f6a1c11' }),
}))
jest.mock('#/lib/supabase', () => ({ supabase: {} }))
jest.mock('./OwnerTools', () => ({ OwnerTools: () => null }))
jest.mock('./storyActions', () => ({ markStatusAsViewed: jest.fn() }))
// No layout is measured in a test, and the player draws nothing inside its view without a stage.
jest.mock('./stage', () => ({
  useStage: () => ({ stage: { width: 360, height: 780 }, frame: { width: 360, height: 640 } }),
}))
jest.mock('./StoryContent', () => ({ StoryContent: () => null }))
jest.mock('./StoryHeader', () => ({ StoryHeader: () => null }))
// React Native is required inside the factory because Jest lifts mocks above the imports.
jest.mock('./ReplyBar', () => {
  const { Text } = jest.requireActual('react-native')
  return { ReplyBar: () => <Text>Reply</Text> }
})
jest.mock('./userStories', () => ({
  useUserStories: () => ({ data: [{ id: 'story', expires_at: '2100-01-01', archived: false }] }),
}))

test("the reply bar stands above the phone's own buttons", async () => {
  // Another id than the one in the address, so the reply bar appears rather than the owner's
  // tools.
  useApp.setState({ currentUser: { id: 'ana', role: 'user' } as User })
  render(
    <SafeAreaInsetsContext value={{ top: 24, right: 0, bottom: 48, left: 0 }}>
      <StatusViewerScreen />
    </SafeAreaInsetsContext>,
  )
  await screen.findByText('Reply')
  // The innermost padding counts: the keyboard's view replaces its own.
  const kept = screen.UNSAFE_root.findAll(
    ({ props, type }) =>
      (type as unknown) === 'View' && StyleSheet.flatten(props.style)?.paddingBottom === 48,
  ).filter(view => within(view).queryByText('Reply'))
  // At least one view with the padding of 48 must contain the bar; one elsewhere on the screen
  // wouldn't count.
  expect(kept).not.toHaveLength(0)
})
