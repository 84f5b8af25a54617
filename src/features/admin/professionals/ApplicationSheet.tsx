/*
 * Shows one application in a sheet and lets staff settle it. While the status is open, the sheet
 * has a notes field and two buttons. Either button runs the matching function from professionals,
 * which asks first and is handed the notes and onClose. The state is local, so typed notes are
 * sent only with a decision.
 */
import { useState } from 'react'
import { Button } from '#/ui/Button'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { Sheet } from '#/ui/Sheet'
import { ProfessionalDetails } from './ProfessionalDetails'
import { type Application, approveApplication, rejectApplication } from './professionals'

interface Props {
  application: Application
  onClose: () => void
}

/** A member's application, whole, and the decision about it. */
export function ApplicationSheet({ application, onClose }: Props) {
  // Seeded once from the stored notes; a later change of the application prop does not replace
  // what is typed.
  const [notes, setNotes] = useState(application.review_notes ?? '')
  // The decision under way, or undefined. It marks the sheet busy, disables both buttons and puts
  // the spinner on the pressed one.
  const [taken, setTaken] = useState<'approve' | 'reject'>()
  // Any other status, such as 'approved' or 'rejected', hides both the notes field and the footer.
  const isOpen = application.status === 'pending' || application.status === 'under_review'

  // Called during render to make a handler for one verdict. It sets taken before the question
  // appears, so the other button is already disabled while staff answer it, and clears it once the
  // chosen function settles, including when staff back out.
  const decide = (verdict: 'approve' | 'reject') => async () => {
    setTaken(verdict)
    await (verdict === 'approve' ? approveApplication : rejectApplication)(application, notes, onClose)
    setTaken(undefined)
  }

  return (
    <Sheet
      visible
      title="Application Details"
      onClose={onClose}
      busy={taken !== undefined}
      footer={
        isOpen && (
          <>
            <Button
              title="Reject"
              icon="close"
              variant="tinted"
              tone="danger"
              loading={taken === 'reject'}
              disabled={taken !== undefined}
              onPress={decide('reject')}
              style={{ flex: 1 }}
            />
            <Button
              title="Approve"
              icon="checkmark"
              tone="success"
              loading={taken === 'approve'}
              disabled={taken !== undefined}
              onPress={decide('approve')}
              style={{ flex: 1 }}
            />
          </>
        )
      }
    >
      <ProfessionalDetails
        item={application}
        name={application.user?.full_name}
        status={application.status}
      />
      {application.status === 'rejected' && application.rejection_reason && (
        <Fact label="Reason:" value={application.rejection_reason} />
      )}
      {isOpen && (
        <Field
          label="Review Notes"
          placeholder="Add review notes (optional)..."
          lines={4}
          maxLength={5000}
          value={notes}
          onChangeText={setNotes}
        />
      )}
    </Sheet>
  )
}
