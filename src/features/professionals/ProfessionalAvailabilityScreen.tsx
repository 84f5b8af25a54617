import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { dateAndTime } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { reloadOwnProfile } from '#/state/professionals/ownProfile'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Choices } from '#/ui/Choices'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { Loading } from '#/ui/Skeleton'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { TimeField } from '#/ui/TimeField'
import { useTheme } from '#/ui/theme'
import { useRouteExists } from '#/ui/useRouteExists'
import {
  type Availability,
  readRate,
  type Status,
  saveAvailability,
  statuses,
  statusTitle,
  units,
  useAvailability,
  useEffectiveStatus,
} from './availability'

const TITLE = 'Professional Availability'
/**
 * Upper end of the session stepper, whose lower end is 1. The buttons switch off at these ends,
 * but a stored value outside them is shown as it is.
 */
const MOST_SESSIONS = 10
const REQUESTS = '/professional/session-requests'

/** Where a professional says how, when and for how much they can be reached. */
export function ProfessionalAvailabilityScreen() {
  // `data` has four shapes: undefined before a result is there, null without a profile, 'waiting'
  // for an application under review, and otherwise the settings.
  const { data, isError, refetch } = useAvailability()

  useEffect(() => {
    // The strict test against null matters: undefined means still loading or failed, and a looser
    // test would tell a professional to apply while the query is running.
    if (data !== null) return
    alert('Not a Professional', 'You need to become a professional first.', [
      { text: 'Cancel', style: 'cancel', onPress: goBack },
      { text: 'Apply Now', onPress: () => router.push('/settings/become-professional') },
    ])
  }, [data])

  // The form mounts with loaded data because `useState` takes its starting value once. Mounted
  // earlier, it would keep that first value after the settings had arrived.
  if (data && data !== 'waiting') return <Settings {...data} />
  // Known answers are tested before `isError`, so a failed refetch doesn't replace a waiting or
  // missing profile with the error. Loading is what remains when there is neither data nor an
  // error.
  return (
    <Screen title={TITLE}>
      {data === 'waiting' ? (
        <EmptyState
          icon="time-outline"
          title="Your application is waiting for review"
          text="You will be notified when it's reviewed. Then you can set your availability here."
        />
      ) : data === null ? (
        <EmptyState icon="briefcase-outline" title="Professional profile not found" />
      ) : isError ? (
        <ErrorState title="Failed to load availability settings" onRetry={refetch} />
      ) : (
        <Loading label="Loading availability settings..." />
      )}
    </Screen>
  )
}

/**
 * Derived from the hook, so the form's props follow whatever `useAvailability` returns once the
 * three shapes without settings are taken away.
 */
type Props = Exclude<ReturnType<typeof useAvailability>['data'], 'waiting' | null | undefined>

function Settings({ form: stored, status }: Props) {
  // A later refetch changes `stored` but not this state, so it can't overwrite unsaved edits.
  // `status` is read straight from the props and does follow the refetch.
  const [form, setForm] = useState(stored)
  const [isSaving, setSaving] = useState(false)
  const exists = useRouteExists()
  // Merges into the latest state, not the one of this render, so two changes made before the next
  // render are both kept.
  const change = (fields: Partial<Availability>) => setForm(before => ({ ...before, ...fields }))

  const handleSave = async () => {
    // The rate is judged when pricing is on and something is typed. A blank rate passes this check
    // and goes to `saveAvailability` as it is, and with pricing off even unreadable text doesn't
    // block saving.
    if (form.hasPricing && form.rate.trim() && readRate(form.rate) === null) {
      return alert('Error', 'Please enter a valid rate, like 12.50.')
    }
    // Set after the check above, so an invalid rate returns without leaving the button in its
    // loading state.
    setSaving(true)
    try {
      await saveAvailability(form)
      // Not awaited: the message and the way back don't wait for the profile to be read again. It
      // comes after the save so that the reload can find the new values.
      void reloadOwnProfile()
      alert('Success', 'Availability settings saved successfully')
      goBack()
    } catch (error) {
      console.warn('Error saving data:', error)
      alert('Error', reasonOf(error, 'Failed to save availability settings'))
    }
    // Reached after success and failure alike, since the catch doesn't rethrow. After a failure
    // the form is still there with its edits, ready for another try.
    setSaving(false)
  }

  // An admin's override replaces the effective status with a notice and locks the choices, while
  // the other cards stay editable. The session count mixes live and unsaved values: with 2 running
  // and the stepper moved from 3 to 4, it reads "2 / 4" before saving. Switching off quiet hours
  // or pricing hides their fields but leaves their values in the form, so switching back on brings
  // them back.
  return (
    <Screen
      title={TITLE}
      footer={
        <View style={{ gap: space.s }}>
          <Button title="Save Changes" icon="save-outline" loading={isSaving} onPress={handleSave} />
          {exists(REQUESTS) && (
            <Button title="View Session Requests" variant="tinted" onPress={() => router.push(REQUESTS)} />
          )}
        </View>
      }
    >
      <Card title="Status Preference">
        {status?.status_override ? (
          <Notice icon="shield-outline" tone="warning">
            {`Your status is currently overridden by an admin until ${
              status.status_override_until ? dateAndTime(status.status_override_until) : 'further notice'
            }`}
          </Notice>
        ) : (
          <EffectiveStatus preference={form.status} />
        )}
        <Choices
          label="Status Preference"
          disabled={status?.status_override ?? false}
          value={form.status}
          onChange={(value: Status) => change({ status: value })}
          options={statuses.map(({ value, title, hint, tone }) => ({
            value,
            title,
            subtitle: hint,
            leading: <Dot tone={tone} />,
          }))}
        />
        <Fact
          label="Active Sessions:"
          value={`${status?.current_session_count ?? 0} / ${form.maxSessions}`}
        />
      </Card>

      <Card title="Availability Types">
        <SwitchRow
          title="Online Availability"
          subtitle="Available for online chat sessions"
          value={form.isOnline}
          onValueChange={isOnline => change({ isOnline })}
        />
        <SwitchRow
          title="In-Person Availability"
          subtitle="Available for in-person sessions"
          value={form.isInPerson}
          onValueChange={isInPerson => change({ isInPerson })}
        />
      </Card>

      <Card title="Session Limits">
        <Fact label="Max Concurrent Sessions">
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
            <IconButton
              icon="remove"
              label="Fewer sessions"
              disabled={form.maxSessions <= 1}
              onPress={() => change({ maxSessions: form.maxSessions - 1 })}
            />
            <Text variant="heading" level={null} aria-live="polite">
              {form.maxSessions}
            </Text>
            <IconButton
              icon="add"
              label="More sessions"
              disabled={form.maxSessions >= MOST_SESSIONS}
              onPress={() => change({ maxSessions: form.maxSessions + 1 })}
            />
          </View>
        </Fact>
      </Card>

      <Card>
        <SwitchRow
          title="Quiet Hours"
          subtitle="Automatically set status to busy during these hours"
          value={form.hasQuietHours}
          onValueChange={hasQuietHours => change({ hasQuietHours })}
        />
        {form.hasQuietHours && (
          <>
            <View style={{ flexDirection: 'row', gap: space.m }}>
              <TimeField
                label="Start Time"
                value={form.quietStart}
                onChange={quietStart => change({ quietStart })}
                style={{ flex: 1 }}
              />
              <TimeField
                label="End Time"
                value={form.quietEnd}
                onChange={quietEnd => change({ quietEnd })}
                style={{ flex: 1 }}
              />
            </View>
            <Field
              label="Timezone"
              placeholder="UTC"
              hint={`This device is in ${Intl.DateTimeFormat().resolvedOptions().timeZone}`}
              autoCapitalize="none"
              autoCorrect={false}
              autoComplete="off"
              maxLength={100}
              value={form.timezone}
              onChangeText={timezone => change({ timezone })}
            />
          </>
        )}
      </Card>

      <Card title="Pricing">
        <SwitchRow
          title="Set Pricing"
          subtitle="Charge fees for your professional services"
          value={form.hasPricing}
          onValueChange={hasPricing => change({ hasPricing })}
        />
        {form.hasPricing && <Pricing form={form} onChange={change} />}
      </Card>
    </Screen>
  )
}

/**
 * Keyed by `Status`, so a status added to that type won't compile until it has a text here.
 */
const consequences: Record<Status, string> = {
  online: 'Uses automatic status based on app activity',
  away: 'Uses automatic status, defaults to away when inactive',
  busy: 'Always shows this status (manual override)',
  offline: 'Always shows this status (manual override)',
}

/**
 * Gets the choice in the form, which may not be saved yet, so the notice answers for the option
 * being considered.
 */
function EffectiveStatus({ preference }: { preference: Status }) {
  const { data } = useEffectiveStatus(preference)
  // Shows nothing while the status is loading or if it couldn't be read; the choices below work
  // without it.
  if (!data) return null
  // `is_automatic` is looked at first, then the source. A status that is not automatic and comes
  // from quiet hours gets no suffix, because the notice's body names the quiet hours instead.
  const how = data.is_automatic
    ? ' (Automatic)'
    : data.source === 'manual_override'
      ? ' (Manual Override)'
      : ''
  return (
    <Notice title={`Actual Status: ${statusTitle(data.status)}${how}`}>
      {data.source === 'quiet_hours' ? 'These are your quiet hours' : consequences[preference]}
    </Notice>
  )
}

/**
 * The tone's type is taken from `statuses`, so a dot accepts just the tones that list uses.
 */
function Dot({ tone }: { tone: (typeof statuses)[number]['tone'] }) {
  const { tones } = useTheme()
  return <Icon name="ellipse" size={12} color={tones[tone].fill} />
}

interface PricingProps {
  form: Availability
  /**
   * Takes the changed fields alone; the owner of the form merges them into the rest.
   */
  onChange: (fields: Partial<Availability>) => void
}

/**
 * The rate stays text while it is typed, so a half-finished "12." isn't rewritten under the
 * cursor; it is checked on saving. The example line uses the raw text too: an empty rate with
 * currency EUR begins "Example: 0 EUR per".
 */
const Pricing = ({ form, onChange }: PricingProps) => (
  <>
    <View style={{ flexDirection: 'row', gap: space.m }}>
      <Field
        label="Currency"
        placeholder="USD"
        autoCapitalize="characters"
        autoComplete="off"
        maxLength={10}
        value={form.currency}
        onChangeText={currency => onChange({ currency })}
        style={{ flex: 1 }}
      />
      <Field
        label="Rate"
        placeholder="0.00"
        keyboardType="decimal-pad"
        autoComplete="off"
        maxLength={12}
        value={form.rate}
        onChangeText={rate => onChange({ rate })}
        style={{ flex: 1 }}
      />
    </View>
    <Text variant="label">Pricing Unit</Text>
    <Segmented label="Pricing Unit" options={units} value={form.unit} onChange={unit => onChange({ unit })} />
    <Text variant="small" color="secondary">
      Example: {form.rate || '0'} {form.currency} per {form.unit}
    </Text>
  </>
)
