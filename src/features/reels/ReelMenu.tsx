/*
 * Offers a sheet of actions for a reel and carries out the chosen one. The author gets one list
 * and others another, in which a member with the role "user" finds only the report. Deleting and
 * rejecting all pass through takeDown, which asks first and then tells how it went. Reporting
 * opens a second modal, whose state is kept here beside the sheet.
 */
import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import type { Reel } from '#/state/records'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Sheet } from '#/ui/Sheet'
import type { ToneName } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'

interface Props {
  reel: Reel
  visible: boolean
  onClose: () => void
  onEdit: () => void
}

interface Entry {
  title: string
  icon: IconName
  tone?: ToneName
  /**
   * Its result is ignored, so both plain callbacks and async ones fit.
   */
  choose: () => unknown
}

/** What else can be done about a reel: by its author, by staff, by everybody else. */
export function ReelMenu({ reel, visible, onClose, onEdit }: Props) {
  const exists = useRouteExists()
  const member = useApp(state => state.currentUser)
  const { deleteReel, adminDeleteReel, adminRejectReel, reportContent } = useApp.getState()
  const [isReporting, setReporting] = useState(false)

  // Takes the title and the store action and returns the handler for the row, so nothing is
  // deleted while the lists are built. The store action gets the reel's id only after the question
  // in takeDown has been answered with yes.
  const remove = (title: string, act: (reelId: string) => Promise<boolean>) => () =>
    takeDown({ title, verb: 'delete', done: 'deleted', act: () => act(reel.id) })
  const reject = () =>
    takeDown({
      title: 'Reject Reel (Admin)',
      verb: 'reject',
      done: 'rejected',
      act: () => adminRejectReel(reel.id, 'Rejected by admin'),
    })
  const boost = () =>
    router.push({ pathname: '/ads/promote', params: { reelId: reel.id } } as unknown as Href)

  const own: Entry[] = [
    { title: 'Edit', icon: 'pencil-outline', choose: onEdit },
    { title: 'Delete', icon: 'trash-outline', tone: 'danger', choose: remove('Delete Reel', deleteReel) },
    ...(exists('/ads/promote')
      ? [{ title: 'Boost reel', icon: 'link-outline', choose: boost } as const]
      : []),
  ]
  const staffs: Entry[] = [
    {
      title: 'Delete (Admin)',
      icon: 'trash-outline',
      tone: 'danger',
      choose: remove('Delete Reel (Admin)', adminDeleteReel),
    },
    { title: 'Reject (Admin)', icon: 'close-circle-outline', tone: 'danger', choose: reject },
  ]
  const report: Entry = {
    title: 'Report',
    icon: 'flag-outline',
    tone: 'danger',
    choose: () => setReporting(true),
  }
  const others = member?.role === 'user' ? [report] : [...staffs, report]

  // Titles serve as keys, so they must differ within a list. The report modal is a sibling of the
  // sheet and not its child, so it can open while the sheet closes.
  return (
    <>
      <Sheet visible={visible} title="Reel" onClose={onClose}>
        <View>
          {(reel.userId === member?.id ? own : others).map(({ choose, ...entry }) => (
            <ListRow
              key={entry.title}
              {...entry}
              trailing={false}
              onPress={() => {
                // The sheet is told to close before the action runs, so that a question, a report
                // or an editor doesn't have to open on top of it.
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
        contentType="reel"
        contentId={reel.id}
        reportedUserId={reel.userId}
        onReport={reportContent}
      />
    </>
  )
}

/**
 * The words are put into the messages as they stand. With verb "reject" and done "rejected" they
 * give "Are you sure you want to reject this reel?", then "Reel rejected successfully" or "Failed
 * to reject reel".
 */
interface TakeDown {
  title: string
  verb: 'delete' | 'reject'
  done: string
  act: () => Promise<boolean>
}

async function takeDown({ title, verb, done, act }: TakeDown) {
  const yes = verb === 'delete' ? 'Delete' : 'Reject'
  const message = `Are you sure you want to ${verb} this reel?`
  // A refusal ends here, before act has touched anything, and without a message.
  if (!(await confirm({ title, message, yes, destructive: true }))) return
  if (await act()) alert('Success', `Reel ${done} successfully`)
  else alert('Error', `Failed to ${verb} reel`)
}
