/*
 * Lets staff ban the author of a report from chosen features or from all of them, with the option
 * of deleting the reported content too. The ticked keys and the deletion choice are held here and
 * handed, together with onClose, to handleBanFeatures or handleFullBan, which talk to the backend.
 * While one of these runs, the sheet is marked busy and its checkboxes and buttons are disabled.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Checkbox } from '#/ui/Choices'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { features } from './features'
import { handleBanFeatures, handleFullBan, type Report } from './reports'

interface Props {
  report: Report
  onClose: () => void
}

/** What the author of reported content is to be kept from. */
export function BanUserModal({ report, onClose }: Props) {
  const [chosen, setChosen] = useState<string[]>([])
  // Stays false for a reported profile, since the checkbox that flips it is not rendered then.
  const [deletesContent, setDeletesContent] = useState(false)
  // Names the ban that is running, undefined when there is none. One value serves both needs: the
  // matching button shows its spinner, and isBusy holds back everything else.
  const [taken, setTaken] = useState<'features' | 'all'>()
  const isBusy = taken !== undefined

  // Keeps the keys in the order they were ticked, which is also the order the success text names
  // them in. With ['posts', 'reels'] chosen, ticking 'messages' appends it, and pressing 'posts'
  // again leaves ['reels', 'messages'].
  const toggleFeature = (key: string) =>
    setChosen(chosen.includes(key) ? chosen.filter(other => other !== key) : [...chosen, key])

  const ban = async (what: 'features' | 'all') => {
    setTaken(what)
    // A full ban does not pass the chosen features on, so ticks made before it have no effect. The
    // deletion choice counts for both kinds of ban.
    if (what === 'all') await handleFullBan(report, deletesContent, onClose)
    else await handleBanFeatures(report, chosen, deletesContent, onClose)
    // Needed when staff decline the confirmation in handleFullBan: it then returns without calling
    // onClose, the sheet is still open, and its buttons must work again.
    setTaken(undefined)
  }

  return (
    <Sheet
      visible
      title="Ban User"
      onClose={onClose}
      busy={isBusy}
      footer={
        <>
          <Button title="Cancel" variant="tinted" tone="neutral" disabled={isBusy} onPress={onClose} />
          <Button
            title={`Ban from ${chosen.length} Feature${chosen.length === 1 ? '' : 's'}`}
            tone="danger"
            loading={taken === 'features'}
            disabled={isBusy || !chosen.length}
            onPress={() => ban('features')}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <View>
        <Text variant="strong">{report.author?.full_name || 'Unknown'}</Text>
        {report.content_type && <Fact inline label="Reported for:" value={report.content_type} />}
        {report.reason && <Fact inline label="Reason:" value={report.reason} />}
      </View>
      {report.content_type !== 'profile' && (
        <Checkbox
          title={`Delete the ${report.content_type ?? 'post'} too`}
          subtitle="Otherwise it stays where it is"
          checked={deletesContent}
          onChange={() => setDeletesContent(!deletesContent)}
          disabled={isBusy}
        />
      )}
      <View style={{ gap: space.xs }}>
        <Text variant="heading">Select Features to Ban</Text>
        <Text variant="small" color="secondary">
          Choose specific features to restrict. User will still be able to access other features.
        </Text>
      </View>
      <View style={{ gap: space.s }}>
        {features.map(({ key, title, text }) => (
          <Checkbox
            key={key}
            title={title}
            subtitle={text}
            checked={chosen.includes(key)}
            onChange={() => toggleFeature(key)}
            disabled={isBusy}
          />
        ))}
      </View>
      <View style={{ gap: space.xs }}>
        <Button
          title="Full Ban (All Features)"
          variant="outline"
          tone="danger"
          icon="ban-outline"
          loading={taken === 'all'}
          disabled={isBusy}
          onPress={() => ban('all')}
        />
        <Text variant="small" color="secondary" align="center">
          Ban user from all features completely
        </Text>
      </View>
    </Sheet>
  )
}
