/*
 * Shows one report in full and, while it is open, takes a note and a verdict. The verdict goes to
 * dismissReport or resolveReport together with onClose, so closing is left to them and happens as
 * part of carrying the decision out. Until they return, the sheet counts as busy and both buttons
 * and the note are locked. A report already decided shows its resolution without field or buttons.
 */
import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { dismissReport, type FalseReport, isOpen, resolveReport } from './falseReports'

interface Props {
  report: FalseReport
  onClose: () => void
}

/** One report whole, and what staff decide about it. */
export function FalseReportSheet({ report, onClose }: Props) {
  const { relationship, reason, evidence_urls, resolution } = report
  // Starts empty even if the report has a resolution, which is shown apart from it and isn't
  // edited here.
  const [note, setNote] = useState('')
  // Which decision is under way, or undefined for none. It holds more than a yes or no because
  // both buttons are disabled meanwhile but only the pressed one shows that it is loading.
  const [taken, setTaken] = useState<'dismiss' | 'resolve'>()

  const decide = async (verdict: 'dismiss' | 'resolve') => {
    // Set before the wait, so it also covers the time in which resolveReport asks about the
    // relationship. A second press then can't start another decision.
    setTaken(verdict)
    // Both functions take the same arguments, so the verdict only has to pick one.
    await (verdict === 'dismiss' ? dismissReport : resolveReport)(report, note, onClose)
    // Also reached when resolveReport stops early, for a blank note or a cancelled question. The
    // sheet is then still open with the note as typed and can be used again.
    setTaken(undefined)
  }

  return (
    <Sheet
      visible
      title="Report Details"
      onClose={onClose}
      busy={taken !== undefined}
      footer={
        isOpen(report) && (
          <>
            <Button
              title="Dismiss"
              variant="outline"
              tone="neutral"
              loading={taken === 'dismiss'}
              disabled={taken !== undefined}
              onPress={() => decide('dismiss')}
              style={{ flex: 1 }}
            />
            <Button
              title="Resolve"
              loading={taken === 'resolve'}
              disabled={taken !== undefined}
              onPress={() => decide('resolve')}
              style={{ flex: 1 }}
            />
          </>
        )
      }
    >
      <Part title="Reporter:">
        <Text>{report.reporter?.full_name || 'Unknown'}</Text>
      </Part>
      {relationship && (
        <Part title="Relationship:">
          <Text>Partner: {relationship.partner_name}</Text>
          <Text>Type: {relationship.type}</Text>
          <Text>Status: {relationship.status}</Text>
        </Part>
      )}
      {reason && (
        <Part title="Reason:">
          <Text>{reason}</Text>
        </Part>
      )}
      {evidence_urls && evidence_urls.length > 0 && (
        <Part title="Evidence:">
          {evidence_urls.map(url => (
            <Text key={url} selectable color="on-primary" style={{ textDecorationLine: 'underline' }}>
              {url}
            </Text>
          ))}
        </Part>
      )}
      {resolution && (
        <Part title="Previous Resolution:">
          <Text>{resolution}</Text>
          {report.resolved_by && (
            <Text variant="small" color="secondary">
              Resolved by: {report.resolver?.full_name || 'Admin'}
            </Text>
          )}
        </Part>
      )}
      {isOpen(report) && (
        <Field
          label="Resolution Note:"
          placeholder="Enter resolution notes..."
          lines={4}
          maxLength={5000}
          value={note}
          onChangeText={setNote}
          editable={taken === undefined}
        />
      )}
    </Sheet>
  )
}

const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={{ gap: space.xs }}>
    <Text variant="label" color="secondary">
      {title}
    </Text>
    {children}
  </View>
)
