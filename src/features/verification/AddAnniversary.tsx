/*
 * Shows a sheet that asks for a day and saves it as an anniversary of the given relationship. The
 * button works only once a day from today onwards is chosen. Success closes the sheet before the
 * message appears; failure leaves it open with the date still chosen.
 */
import { useState } from 'react'
import { type CalendarDate, calendarDateOf } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { DateField } from '#/ui/DateField'
import { Sheet } from '#/ui/Sheet'
import { addAnniversary } from './anniversaries'

interface Props {
  relationshipId: string
  onClose: () => void
}

/** Asks for a day to be reminded of. */
export function AddAnniversary({ relationshipId, onClose }: Props) {
  const [date, setDate] = useState<CalendarDate>('')
  const [busy, setBusy] = useState(false)
  const today = calendarDateOf(new Date())
  // An empty string sorts before any date, so without the first check an untouched field would
  // show the error at once.
  const isPast = date !== '' && date < today

  const handleCreateAnniversaryWithDate = async () => {
    setBusy(true)
    try {
      await addAnniversary(relationshipId, date)
      onClose()
      alert('Success', 'Anniversary reminder added!')
    } catch (error) {
      console.error('Failed to create anniversary:', error)
      alert('Error', reasonOf(error, 'Failed to add anniversary reminder. Please try again.'))
      // Reset only on failure, to allow another try; after success the sheet has been told to
      // close and the button stays busy.
      setBusy(false)
    }
  }

  return (
    <Sheet
      visible
      title="Add Reminder"
      onClose={onClose}
      busy={busy}
      footer={
        <Button
          title="Add Reminder"
          loading={busy}
          disabled={!date || isPast}
          onPress={handleCreateAnniversaryWithDate}
          style={{ flex: 1 }}
        />
      }
    >
      <DateField
        label="Date"
        value={date}
        onChange={setDate}
        earliest={today}
        error={isPast ? 'Please choose today or a later day.' : undefined}
      />
    </Sheet>
  )
}
