/*
 * Gives owners a bar under their story with its view count, shortcuts and the panels for menu,
 * privacy and viewers. Which panel is open is held by the player, so the bar and the menu open
 * panels through `player.open` and this code renders the one named in `player.panel`. Archiving,
 * deleting and a new privacy level take the same path: the request goes out first, and after its
 * success the player and the local list of stories are brought in line. A failed request alerts
 * and leaves both as they were.
 */
import { setStringAsync } from 'expo-clipboard'
import { router } from 'expo-router'
import { Platform, Share, StyleSheet, View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { savePicture } from '#/lib/gallery'
import { buildStoryLink } from '#/lib/links'
import { settings } from '#/lib/settings'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { space, TOUCH } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { audiences } from './audiences'
import { useViewCount } from './StoryHeader'
import { type PrivacyLevel, type StatusRecord, viewers } from './story'
import { archiveStatus, deleteStatus, updateStatusPrivacy } from './storyActions'
import { addressOfFile } from './storyFiles'
import { changeStories } from './userStories'
import type { StoryPlayer } from './useStoryPlayer'
import { ViewersListModal } from './ViewersListModal'

interface Props {
  story: StatusRecord
  player: StoryPlayer
}

/** What owners see and do under a story of theirs. */
export function OwnerTools({ story, player }: Props) {
  // Counts as 0 until the number has been loaded.
  const { data: count = 0 } = useViewCount(story, true)
  return (
    <View style={styles.bar}>
      <Touchable onPress={() => player.open('viewers')} style={styles.viewers}>
        <Icon name="chevron-up" size={20} color="#FFFFFF" />
        <Text variant="label" color="white">
          {viewers(count)}
        </Text>
      </Touchable>
      <Tool title="Add new" icon="add-circle-outline" onPress={() => router.push('/status/create')} />
      <Tool title="Mention" icon="at-outline" onPress={handleMentionPeople} />
      {player.panel === 'menu' && <OwnerMenu story={story} player={player} />}
      {player.panel === 'privacy' && <PrivacySheet story={story} player={player} />}
      {player.panel === 'viewers' && <ViewersListModal story={story} onClose={player.close} />}
    </View>
  )
}

const Tool = ({ title, icon, onPress }: { title: string; icon: IconName; onPress: () => void }) => (
  <Touchable onPress={onPress} style={styles.tool}>
    <Icon name={icon} size={22} color="#FFFFFF" />
    <Text variant="caption" color="white">
      {title}
    </Text>
  </Touchable>
)

/**
 * Explains how to mention someone and changes nothing; both the bar and the menu use it.
 */
const handleMentionPeople = () =>
  alert(
    'Mention People',
    'To mention people in your story, type @ followed by their name while creating or editing your story text.',
  )

const handleSendInMessenger = () =>
  alert('Send in Messenger', 'Would you like to share this story in a message?', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Go to Messages', onPress: () => router.push('/(tabs)/messages') },
  ])

const handleReportIssue = () =>
  alert('Report an Issue', "If you're experiencing problems with this story, please contact support.", [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'Contact Support',
      onPress: () => alert('Support', `Please email ${settings.supportEmail} with details about the issue.`),
    },
  ])

/**
 * An image story gives its own file, any other kind its background picture. A story with neither,
 * or whose file gets no address, ends in the "No Media" message.
 */
async function savePhoto(story: StatusRecord) {
  const path = story.content_type === 'image' ? story.media_path : story.background_image_path
  // Without a path there is no lookup, and `address` is empty as well.
  const address = path && (await addressOfFile(path))
  if (!address) return alert('No Media', "This status doesn't contain a photo to save.")
  await savePicture(address, {
    refused: 'Please grant photo library access to save images.',
    saved: 'Photo saved to your gallery!',
    failed: 'Failed to save photo. Please try again.',
  })
}

async function copyLink(storyId: string) {
  // It opens the app where there is one, and the browser everywhere else.
  const link = buildStoryLink(storyId).web
  // Covers copying and sharing alike: a rejection of either is logged and ends in the same alert.
  try {
    // A browser has a clipboard only on a safe connection.
    if (Platform.OS !== 'web' || navigator.clipboard) {
      // On phones the check above stops at the platform and doesn't touch `navigator.clipboard`.
      // The success message waits for the copy, so it doesn't appear when that fails.
      await setStringAsync(link)
      alert('Link Copied', 'Story link copied to clipboard!')
    } else {
      // Without a clipboard the link goes to the share dialog. It is given both as `url` and
      // inside the message, since not every platform's share dialog uses the `url` field.
      const message = `Open in app: ${link}\nDownload Tethervow: ${settings.downloadUrl}`
      await Share.share({ url: link, message })
    }
  } catch (error) {
    console.error('Error copying link:', error)
    alert('Error', 'Failed to copy link. Please try again.')
  }
}

/**
 * Lists what can be done with the story. The menu is closed before an action runs, so the handlers
 * must not depend on it still being on screen; they work with the `story` and `player` they were
 * created with.
 */
function OwnerMenu({ story, player }: Props) {
  const handleArchiveStatus = async () => {
    const isSure = await confirm({
      title: 'Archive Story',
      message:
        'This story will be removed from your story and saved to your archive. You can view it later in your archive.',
      yes: 'Archive',
    })
    // A declined question ends here, before anything has been sent or changed.
    if (!isSure) return
    if (!(await archiveStatus(story.id))) return alert('Error', 'Failed to archive story. Please try again.')
    // Leaving comes after the request, so a failure keeps the story on screen, and before the list
    // changes, so the player is told while the story is still listed as before.
    player.leave(story)
    // The story stays in the list as a copy marked archived; the other entries are passed on as
    // the same objects. The menu hides its archive option by this mark.
    changeStories(story.user_id, stories =>
      stories.map(one => (one.id === story.id ? { ...one, archived: true } : one)),
    )
    alert('Success', 'Story archived successfully!')
  }

  const handleDelete = async () => {
    const isSure = await confirm({
      title: 'Delete Status',
      message: 'Are you sure you want to delete this status?',
      yes: 'Delete',
      destructive: true,
    })
    if (!isSure) return
    if (!(await deleteStatus(story.id))) return alert('Error', 'Failed to delete status. Please try again.')
    // Same order as for archiving: request, player, list.
    player.leave(story)
    // Unlike an archived story, a deleted one is taken out of the list altogether.
    changeStories(story.user_id, stories => stories.filter(({ id }) => id !== story.id))
  }

  // Builds one row of the menu. The danger tone depends on the exact title 'Delete photo', so
  // rewording that row means changing the comparison too.
  const option = (title: string, icon: IconName, act: () => unknown, subtitle?: string) => (
    <ListRow
      title={title}
      subtitle={subtitle}
      icon={icon}
      tone={title === 'Delete photo' ? 'danger' : 'primary'}
      onPress={() => {
        // Closing must come first: "Edit story privacy" opens the next panel, and closing
        // afterwards would shut that one again.
        player.close()
        // The result isn't awaited, so each action has to report its own failures.
        void act()
      }}
    />
  )
  return (
    <Sheet visible title="Your story" onClose={player.close}>
      <View>
        {option('Mention people', 'at-outline', handleMentionPeople)}
        {option('Edit story privacy', 'lock-closed-outline', () => player.open('privacy'))}
        {option('Send in Messenger', 'paper-plane-outline', handleSendInMessenger)}
        {option('Save photo', 'download-outline', () => savePhoto(story))}
        {!story.archived &&
          option(
            'Archive photo',
            'archive-outline',
            handleArchiveStatus,
            'Remove photo from story and save to archive.',
          )}
        {option('Delete photo', 'trash-outline', handleDelete)}
        {option(
          'Copy link to share this story',
          'link-outline',
          () => copyLink(story.id),
          `Stories are visible to ${story.user?.full_name ?? 'your'}'s audience for 24 hours.`,
        )}
        {option('Something went wrong', 'warning-outline', handleReportIssue)}
      </View>
    </Sheet>
  )
}

/**
 * Offers every audience and marks the present one with ✓. Pressing the marked one isn't treated
 * apart: it sends the same request again.
 */
function PrivacySheet({ story, player }: Props) {
  const handleUpdatePrivacy = async (level: PrivacyLevel) => {
    // The sheet goes away before the request is sent, so a second level can't be pressed
    // meanwhile. The outcome is told by an alert.
    player.close()
    if (!(await updateStatusPrivacy(story.id, level)))
      return alert('Error', 'Failed to update story privacy. Please try again.')
    // Writes the new level into the local list, so that the ✓ can move without loading the stories
    // again.
    changeStories(story.user_id, stories =>
      stories.map(one => (one.id === story.id ? { ...one, privacy_level: level } : one)),
    )
    // Restarts after the list holds the new level, and not at all when the request failed.
    player.restart()
    alert('Success', 'Story privacy updated successfully!')
  }
  return (
    <Sheet visible title="Edit Story Privacy" onClose={player.close}>
      <Text color="secondary">Who can see your story?</Text>
      <View>
        {audiences.map(({ level, title, ownerLine }) => (
          <ListRow
            key={level}
            title={story.privacy_level === level ? `${title} ✓` : title}
            subtitle={ownerLine}
            icon={level === 'public' ? 'globe-outline' : 'lock-closed-outline'}
            onPress={() => handleUpdatePrivacy(level)}
          />
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    backgroundColor: '#00000099',
  },
  viewers: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: TOUCH },
  tool: { alignItems: 'center', justifyContent: 'center', minWidth: TOUCH, minHeight: TOUCH, gap: 2 },
})
