/*
 * Offers the kinds of things a member can publish in a sheet and opens the screen of the one that
 * is pressed. Choices whose route does not exist are left out. The owner decides whether the sheet
 * is visible; the menu only asks to be closed.
 */
import { type Href, router } from 'expo-router'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { Sheet } from '#/ui/Sheet'
import { useRouteExists } from '#/ui/useRouteExists'

/**
 * `path` serves as the route, the test of whether to show the row, and its key, so it has to be
 * unique. The rest is spread into `ListRow` as props.
 */
const options: { title: string; subtitle: string; icon: IconName; path: string }[] = [
  {
    title: 'Create Status',
    subtitle: 'Share a photo or video story',
    icon: 'add-circle-outline',
    path: '/status/create',
  },
  {
    title: 'Create Post',
    subtitle: 'Share a post with text and media',
    icon: 'images-outline',
    path: '/post/create',
  },
  {
    title: 'Create Reel',
    subtitle: 'Share a short video reel',
    icon: 'videocam-outline',
    path: '/reel/create',
  },
]

/** What a member can publish. */
export function CreateMenu({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const exists = useRouteExists()
  return (
    <Sheet visible={visible} title="Create" onClose={onClose}>
      <View>
        {options
          .filter(({ path }) => exists(path))
          .map(({ path, ...option }) => (
            <ListRow
              key={path}
              {...option}
              onPress={() => {
                // Closes before it navigates, so that the sheet is not left open over the new
                // screen or found open on the way back.
                onClose()
                router.push(path as Href)
              }}
            />
          ))}
      </View>
      <Button title="Cancel" variant="tinted" tone="neutral" onPress={onClose} />
    </Sheet>
  )
}
