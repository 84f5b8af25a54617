/*
 * Shows a sheet of actions for one post or reel and carries out the one chosen. The list depends
 * on who looks: authors get their own entries, others get reporting and, by role, the staff
 * entries. Deleting and rejecting share one path that confirms, acts and tells the outcome, while
 * editing goes back to the parent and reporting opens a second modal beside the sheet.
 */
import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { type AppState, useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Sheet } from '#/ui/Sheet'
import type { ToneName } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'

interface Props {
  kind: 'post' | 'reel'
  item: { id: string; userId: string }
  visible: boolean
  onClose: () => void
  onEdit: () => void
}

/**
 * One row of the sheet. Everything but `choose` is spread onto the ListRow, so a new field here
 * becomes a prop there.
 */
interface Entry {
  title: string
  icon: IconName
  tone?: ToneName
  /**
   * Some entries return a promise and others nothing; the sheet ignores the result either way.
   */
  choose: () => unknown
}

/**
 * Gives posts and reels the same three action names, so the menu below needs no further branch on
 * the kind to pick a store action.
 */
const changes = {
  post: (app: AppState) => ({
    remove: app.deletePost,
    removeAsStaff: app.adminDeletePost,
    reject: app.adminRejectPost,
  }),
  reel: (app: AppState) => ({
    remove: app.deleteReel,
    removeAsStaff: app.adminDeleteReel,
    reject: app.adminRejectReel,
  }),
}

/** Leads to where a post or reel becomes an advertisement. */
export const boost = (kind: Props['kind'], id: string) =>
  router.push({ pathname: '/ads/promote', params: { [`${kind}Id`]: id } } as unknown as Href)

/** What else can be done about a post or reel: by its author, by staff, by everybody else. */
export function PublicationMenu({ kind, item, visible, onClose, onEdit }: Props) {
  const exists = useRouteExists()
  const member = useApp(state => state.currentUser)
  // Read once per render without subscribing: the actions are needed here, not updates when the
  // store changes.
  const { remove, removeAsStaff, reject } = changes[kind](useApp.getState())
  const [isReporting, setReporting] = useState(false)
  const name = kind === 'post' ? 'Post' : 'Reel'

  // Runs only after a yes. `act` answers whether it worked, and that picks the alert: for a reel,
  // `verb` "delete" and `done` "deleted" give "Reel deleted successfully" or "Failed to delete
  // reel".
  const takeDown = async (how: {
    title: string
    verb: string
    done: string
    act: () => Promise<boolean>
  }) => {
    const isSure = await confirm({
      title: how.title,
      message: `Are you sure you want to ${how.verb} this ${kind}?`,
      yes: how.verb === 'delete' ? 'Delete' : 'Reject',
      destructive: true,
    })
    if (!isSure) return
    if (await how.act()) alert('Success', `${name} ${how.done} successfully`)
    else alert('Error', `Failed to ${how.verb} ${kind}`)
  }
  const deletion = { verb: 'delete', done: 'deleted' }

  const own: Entry[] = [
    { title: 'Edit', icon: 'pencil-outline', choose: onEdit },
    {
      title: 'Delete',
      icon: 'trash-outline',
      tone: 'danger',
      choose: () => takeDown({ ...deletion, title: `Delete ${name}`, act: () => remove(item.id) }),
    },
  ]
  // Boosting is offered only where the app has the route, so the entry can't lead to a screen that
  // does not exist.
  if (exists('/ads/promote')) {
    own.push({ title: `Boost ${kind}`, icon: 'trending-up-outline', choose: () => boost(kind, item.id) })
  }

  const staffs: Entry[] = [
    {
      title: 'Delete (Admin)',
      icon: 'trash-outline',
      tone: 'danger',
      choose: () =>
        takeDown({ ...deletion, title: `Delete ${name} (Admin)`, act: () => removeAsStaff(item.id) }),
    },
    {
      title: 'Reject (Admin)',
      icon: 'close-circle-outline',
      tone: 'danger',
      choose: () =>
        takeDown({
          title: `Reject ${name} (Admin)`,
          verb: 'reject',
          done: 'rejected',
          act: () => reject(item.id, 'Rejected by admin'),
        }),
    },
  ]
  const report: Entry = {
    title: 'Report',
    icon: 'flag-outline',
    tone: 'danger',
    // The report modal has its own visibility and sits outside the sheet, so it can stay open
    // after the sheet closes, as long as the parent keeps this component mounted.
    choose: () => setReporting(true),
  }
  const others = member?.role === 'user' ? [report] : [...staffs, report]

  return (
    <>
      <Sheet visible={visible} title={name} onClose={onClose}>
        <View>
          {(item.userId === member?.id ? own : others).map(({ choose, ...entry }) => (
            <ListRow
              key={entry.title}
              {...entry}
              trailing={false}
              onPress={() => {
                // The sheet is told to close before the entry acts, so that a confirmation, the
                // report form or the next screen does not compete with it.
                onClose()
                choose()
              }}
            />
          ))}
        </View>
        <Button title="Cancel" variant="tinted" tone="neutral" onPress={onClose} />
      </Sheet>
      <ReportContentModal
        visible={isReporting}
        onClose={() => setReporting(false)}
        contentType={kind}
        contentId={item.id}
        reportedUserId={item.userId}
        onReport={useApp.getState().reportContent}
      />
    </>
  )
}
