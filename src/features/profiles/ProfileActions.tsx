/*
 * Offers follow, message, block and report for another member. The component reads the blocked and
 * following flags from the store and draws the buttons, the menu sheet and the report dialog;
 * useActions supplies the handlers. Those handlers run their work through one shared wrapper that
 * records what is in progress and reports failures. While it is busy, the buttons in the row are
 * disabled. Blocking swaps the follow and message buttons for a notice, and the menu then offers
 * to unblock.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { alertFailure } from '#/state/alertFailure'
import { toggleFollow } from '#/state/profiles/toggleFollow'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Sheet } from '#/ui/Sheet'
import { useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'
import type { MemberProfile } from './memberProfile'

interface Props {
  member: MemberProfile
  /** Reads the profile anew: its counts have changed. */
  reload: () => Promise<unknown>
}

/** What one member can do about another. */
export function ProfileActions({ member, reload }: Props) {
  const { tones } = useTheme()
  const exists = useRouteExists()
  const reportContent = useApp(state => state.reportContent)
  // The selectors return the answer for this member instead of the functions, so the component
  // renders again when the answer changes.
  const isBlocked = useApp(state => state.isBlocked(member.id))
  const isFollowing = useApp(state => state.isFollowing(member.id))
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [isReporting, setReporting] = useState(false)
  // Null while idle. Each button compares it with its own name to show its spinner, and with null
  // to be disabled.
  const { doing, handleFollow, handleMessage, handleBlock, handleUnblock } = useActions(member, reload)

  /** What the menu opens comes after it, not over it. */
  const choose = (action: () => void) => () => {
    // Closes the sheet first, so that the confirmation or the report dialog does not open on top
    // of it.
    setMenuOpen(false)
    action()
  }

  return (
    <View style={styles.row}>
      {isBlocked ? (
        <View style={styles.grow}>
          <Notice tone="danger" icon="ban-outline">
            You have blocked this user
          </Notice>
        </View>
      ) : (
        <>
          <Button
            title={isFollowing ? 'Unfollow' : 'Follow'}
            icon={isFollowing ? 'person-remove-outline' : 'person-add-outline'}
            variant={isFollowing ? 'outline' : 'filled'}
            loading={doing === 'follow'}
            disabled={doing !== null}
            onPress={handleFollow}
            style={styles.button}
          />
          {exists('/messages/[conversationId]') && (
            <Button
              title="Message"
              icon="chatbubble-outline"
              variant="tinted"
              loading={doing === 'message'}
              disabled={doing !== null}
              onPress={handleMessage}
              style={styles.button}
            />
          )}
        </>
      )}
      <IconButton
        icon="ellipsis-vertical"
        label="More actions"
        disabled={doing !== null}
        onPress={() => setMenuOpen(true)}
        style={[styles.more, { backgroundColor: tones.neutral.tint }]}
      />
      <Sheet visible={isMenuOpen} title={member.fullName} onClose={() => setMenuOpen(false)}>
        <View>
          {isBlocked ? (
            <ListRow
              title={`Unblock ${member.fullName}`}
              icon="lock-open-outline"
              trailing={false}
              onPress={choose(handleUnblock)}
            />
          ) : (
            <ListRow
              title={`Block ${member.fullName}`}
              icon="ban-outline"
              tone="danger"
              trailing={false}
              onPress={choose(handleBlock)}
            />
          )}
          <ListRow
            title={`Report ${member.fullName}`}
            icon="flag-outline"
            tone="neutral"
            trailing={false}
            onPress={choose(() => setReporting(true))}
          />
        </View>
        <Button title="Cancel" variant="tinted" tone="neutral" onPress={() => setMenuOpen(false)} />
      </Sheet>
      <ReportContentModal
        visible={isReporting}
        onClose={() => setReporting(false)}
        contentType="profile"
        reportedUserId={member.id}
        onReport={reportContent}
      />
    </View>
  )
}

/**
 * Unblocking also goes by "block". No button shows a spinner for that value; it just disables
 * them.
 */
type Doing = 'follow' | 'message' | 'block'

function useActions({ id, fullName }: MemberProfile, reload: Props['reload']) {
  const [doing, setDoing] = useState<Doing | null>(null)

  /** One thing at a time. Whatever fails is told: with what the backend said, or else in these words. */
  const act = async (what: Doing, failure: string, task: () => Promise<unknown>) => {
    setDoing(what)
    try {
      // The task is awaited, so the buttons stay disabled until its last step, such as the reload
      // after a follow, is done.
      await task()
    } catch (error) {
      console.error(`${failure}:`, (error as Error).message)
      // Waiting for the alert keeps the buttons disabled until alertFailure settles.
      await alertFailure(reasonOf(error, `${failure}. Please try again.`))
    }
    // Reached after success and failure alike, since the catch above does not rethrow.
    setDoing(null)
  }

  const handleFollow = () =>
    act('follow', 'Failed to follow user', async () => {
      // A falsy result counts as a failure too. Throwing hands it to act, which tells the member,
      // and skips the reload.
      if (!(await toggleFollow(id))) throw new Error('')
      await reload()
    })

  const handleMessage = () =>
    act('message', 'Failed to start conversation', async () => {
      const conversation = await useApp.getState().createOrGetConversation(id)
      // Without a conversation there is no id to open, so this stops before the navigation.
      if (!conversation) throw new Error('')
      router.push(`/messages/${conversation.id}`)
    })

  // The question comes before act, so nothing is marked as in progress while the member is still
  // deciding, and a refusal leaves no trace.
  const handleBlock = async () => {
    const isSure = await confirm({
      title: 'Block User',
      message: `Are you sure you want to block ${fullName}? They won't be able to see your profile, send you messages, or interact with your content.`,
      yes: 'Block',
      destructive: true,
    })
    if (!isSure) return
    await act('block', 'Failed to block user', async () => {
      await useApp.getState().blockUser(id)
      // Runs only if blockUser did not throw. Pressing OK leaves the profile of the member who is
      // now blocked; unblocking has no such step and stays on the page.
      alert('Success', `${fullName} has been blocked.`, [{ text: 'OK', onPress: goBack }])
    })
  }

  const handleUnblock = async () => {
    const isSure = await confirm({
      title: 'Unblock User',
      message: `Are you sure you want to unblock ${fullName}? They will be able to see your profile and send you messages again.`,
      yes: 'Unblock',
    })
    if (!isSure) return
    await act('block', 'Failed to unblock user', async () => {
      await useApp.getState().unblockUser(id)
      alert('Success', `${fullName} has been unblocked.`)
    })
  }
  return { doing, handleFollow, handleMessage, handleBlock, handleUnblock }
}

/**
 * Buttons start from a width of 112 and grow to share the row. With flexWrap they move to a
 * further line where the screen is too narrow for them side by side.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s, alignSelf: 'stretch' },
  grow: { flex: 1 },
  button: { flexGrow: 1, flexBasis: 112, paddingHorizontal: space.m },
  more: { width: 50, height: 50, borderRadius: radius.l },
})
