/*
 * Draws the form for an ad in three steps: creative and call to action, audience, then budget and
 * schedule. The steps hold no state of their own: they show the draft they are given and report
 * each edit as a partial draft through onChange. Numbers stay text as typed, limited in length but
 * not parsed here. Dates are the exception, as onDay turns a picked day into a full moment before
 * it is reported.
 */
import { View } from 'react-native'
import { calendarDateOf, toDate } from '#/lib/dates'
import type { AdPlacement } from '#/state/records'
import { Card } from '#/ui/Card'
import { DateField } from '#/ui/DateField'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Segmented } from '#/ui/Segmented'
import type { AdDraft } from './adDraft'

/**
 * onChange gets only the edited field, so the owner has to merge it into the draft; replacing the
 * draft would lose the rest.
 */
export interface StepProps {
  draft: AdDraft
  onChange: (fields: Partial<AdDraft>) => void
}

/**
 * CreativeStep compares the draft with these values to choose which fields follow. A new entry
 * needs a block of its own there, or choosing it shows no fields.
 */
export const ctaTypes = [
  { value: 'whatsapp', title: 'WhatsApp' },
  { value: 'messenger', title: 'Messenger' },
  { value: 'website', title: 'Website' },
]

/**
 * The type rejects a value that is no AdPlacement, but doesn't notice when one is left out of the
 * list.
 */
export const placements: { value: AdPlacement; title: string }[] = [
  { value: 'feed', title: 'Feed' },
  { value: 'reels', title: 'Reels' },
  { value: 'messages', title: 'Messages' },
  { value: 'all', title: 'All' },
]

/**
 * Spread before a field's other props, so that a field can still override one, as the Messenger ID
 * does with its inputMode. The const assertion keeps the narrow literal types that the props
 * expect.
 */
const web = { autoCapitalize: 'none', autoCorrect: false, autoComplete: 'off', inputMode: 'url' } as const

/**
 * A boost has no field for the image address; the rest is the same. Switching the CTA type changes
 * only ctaType, so what was typed for another type stays in the draft and is there again on
 * switching back.
 */
export function CreativeStep({ draft, onChange, isBoost }: StepProps & { isBoost: boolean }) {
  // WhatsApp and Messenger share this field and the draft's ctaMessage, so the text carries over
  // from one to the other.
  const message = (
    <Field
      label="Template Message"
      lines={3}
      maxLength={2000}
      value={draft.ctaMessage}
      onChangeText={ctaMessage => onChange({ ctaMessage })}
    />
  )
  return (
    <>
      <Card title="Creative">
        <Field
          label="Title"
          maxLength={500}
          value={draft.title}
          onChangeText={title => onChange({ title })}
        />
        <Field
          label="Description"
          lines={4}
          maxLength={5000}
          value={draft.description}
          onChangeText={description => onChange({ description })}
        />
        {!isBoost && (
          <Field
            {...web}
            label="Image / Video URL"
            placeholder="https://..."
            maxLength={2000}
            value={draft.imageUrl}
            onChangeText={imageUrl => onChange({ imageUrl: imageUrl.trim() })}
          />
        )}
      </Card>
      <Card title="CTA">
        <Segmented
          label="Where the ad leads"
          options={ctaTypes}
          value={draft.ctaType || 'whatsapp'}
          onChange={ctaType => onChange({ ctaType })}
        />
        {draft.ctaType === 'whatsapp' && (
          <>
            <Field
              label="WhatsApp Number"
              keyboardType="phone-pad"
              maxLength={50}
              value={draft.ctaPhone}
              onChangeText={ctaPhone => onChange({ ctaPhone })}
            />
            {message}
          </>
        )}
        {draft.ctaType === 'messenger' && (
          <>
            <Field
              {...web}
              inputMode="text"
              label="Messenger Page/User ID"
              maxLength={200}
              value={draft.ctaMessengerId}
              onChangeText={ctaMessengerId => onChange({ ctaMessengerId })}
            />
            {message}
          </>
        )}
        {draft.ctaType === 'website' && (
          <Field
            {...web}
            label="Website URL"
            maxLength={2000}
            value={draft.ctaUrl}
            onChangeText={ctaUrl => onChange({ ctaUrl })}
          />
        )}
      </Card>
    </>
  )
}

/**
 * Gives the two fields of a row equal widths.
 */
const half = { flex: 1 } as const
const side = { flexDirection: 'row', gap: space.m } as const

/**
 * Locations and interests are each reported as one string, separators included, and ages as text
 * of up to three characters. Whoever uses the draft has to split and convert them.
 */
export const AudienceStep = ({ draft, onChange }: StepProps) => (
  <>
    <Card title="Targeting">
      <Field
        label="Locations (cities/countries)"
        placeholder="e.g. Harare; Lagos; Nairobi"
        maxLength={2000}
        value={draft.locations}
        onChangeText={locations => onChange({ locations })}
      />
      <Field
        label="Interests / Keywords"
        placeholder="cleaning services, beauty, sports..."
        maxLength={2000}
        value={draft.interests}
        onChangeText={interests => onChange({ interests })}
      />
      <View style={side}>
        <Field
          label="Age min"
          keyboardType="number-pad"
          maxLength={3}
          value={draft.ageMin}
          onChangeText={ageMin => onChange({ ageMin })}
          style={half}
        />
        <Field
          label="Age max"
          keyboardType="number-pad"
          maxLength={3}
          value={draft.ageMax}
          onChangeText={ageMax => onChange({ ageMax })}
          style={half}
        />
      </View>
      <Segmented
        label="Gender"
        options={[
          { value: 'any', title: 'All genders' },
          { value: 'male', title: 'Male' },
          { value: 'female', title: 'Female' },
        ]}
        value={draft.gender}
        onChange={gender => onChange({ gender })}
      />
    </Card>
    <Card title="Placement">
      <Segmented
        label="Placement"
        options={placements}
        value={draft.placement}
        onChange={placement => onChange({ placement })}
      />
    </Card>
  </>
)

/** The moment moves to another day and keeps its hour; what ends on a day, ends with it. */
function onDay(moment: string, day: string, isEnd: boolean) {
  // Clearing the day clears the whole moment; no hour is kept for later.
  if (!day) return ''
  // Without an earlier moment, the present time of day is used. A start at 14:30:15 on 3 May that
  // moves to 10 May becomes 14:30:15 on 10 May.
  const [next, before] = [toDate(day), moment ? new Date(moment) : new Date()]
  // Hours are read and set in the device's time zone, while the result is written in UTC. An end
  // of 23:59:59 on 10 May, two hours ahead of UTC, is stored as 21:59:59; west of UTC the stored
  // text can bear the next date.
  next.setHours(before.getHours(), before.getMinutes(), before.getSeconds())
  // Has to follow the line above, which would otherwise put the earlier hour back.
  if (isEnd) next.setHours(23, 59, 59)
  return next.toISOString()
}

/**
 * Both dates go through the same field, told apart by their key: only endDate asks onDay for the
 * end of the day. The stored moment is turned back into a calendar day for display, and an empty
 * one is passed on as it is.
 */
export const BudgetStep = ({ draft, onChange }: StepProps) => (
  <Card title="Budget & Schedule">
    <View style={side}>
      <Field
        label="Daily Budget (USD)"
        keyboardType="decimal-pad"
        maxLength={12}
        value={draft.dailyBudget}
        onChangeText={dailyBudget => onChange({ dailyBudget })}
        style={half}
      />
      <Field
        label="Total Budget (USD)"
        keyboardType="decimal-pad"
        maxLength={12}
        value={draft.totalBudget}
        onChangeText={totalBudget => onChange({ totalBudget })}
        style={half}
      />
    </View>
    {(['startDate', 'endDate'] as const).map(date => (
      <DateField
        key={date}
        label={date === 'startDate' ? 'Start Date' : 'End Date'}
        value={draft[date] && calendarDateOf(new Date(draft[date]))}
        onChange={day => onChange({ [date]: onDay(draft[date], day, date === 'endDate') })}
      />
    ))}
  </Card>
)
