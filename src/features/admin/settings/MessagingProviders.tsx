/*
 * Lets staff enter the accounts for texts and mails, save them together and try each with a real
 * message. The stored settings are read first, and no input is drawn until they are there. What is
 * typed is kept apart from what is stored, and one function merges the two both for display and
 * for saving. The tests pass on neither: they call the server functions with a recipient and a
 * code, so a change has to be saved before it can be tested.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { reasonOr } from '#/features/admin/staffAction'
import { askFunction } from '#/lib/askFunction'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { ErrorState } from '#/ui/EmptyState'
import { Field, type FieldProps } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import {
  type SettingKey,
  type StoredSettings,
  secrets,
  useStoredSettings,
  useStoreSettings,
} from './providerSettings'
import { StoredMark } from './StoredMark'

interface Provider {
  /**
   * Also the React key of its block, so no two providers may share one.
   */
  title: string
  text: string
  /**
   * The optional props are spread after the defaults in `Accounts` and win over them, which is how
   * the sender's name gets autocorrection. `secureTextEntry` comes after the spread, so no entry
   * can unmask a secret.
   */
  fields: (Pick<FieldProps, 'keyboardType' | 'autoCapitalize' | 'autoCorrect'> & {
    key: SettingKey
    label: string
  })[]
}

/**
 * Stands in for a sender's name that is neither stored nor typed, on screen as well as in what is
 * saved.
 */
const SENDER = 'Tethervow'

const providers: Provider[] = [
  {
    title: 'Twilio (SMS)',
    text: 'Stored in Supabase app settings and used server-side by the send-sms Edge Function. Never shipped in the app build.',
    fields: [
      { key: 'twilio_account_sid', label: 'TWILIO_ACCOUNT_SID' },
      { key: 'twilio_auth_token', label: 'TWILIO_AUTH_TOKEN' },
      {
        key: 'twilio_from_number',
        label: 'TWILIO_FROM_NUMBER (e.g. +1234567890)',
        keyboardType: 'phone-pad',
      },
    ],
  },
  {
    title: 'Resend (Email)',
    text: 'Stored in Supabase app settings and used server-side by the send-email Edge Function.',
    fields: [
      { key: 'resend_api_key', label: 'RESEND_API_KEY' },
      {
        key: 'resend_from_email',
        label: 'From email (noreply@example.com)',
        keyboardType: 'email-address',
      },
      {
        key: 'resend_from_name',
        label: 'From name (e.g. Tethervow)',
        autoCapitalize: 'words',
        autoCorrect: true,
      },
    ],
  },
]

/**
 * The cast widens the tuple: its own `includes` would accept just the names of secrets, not every
 * `SettingKey`.
 */
const isSecret = (key: SettingKey) => (secrets as readonly string[]).includes(key)

/** The accounts that texts and mails are sent with. */
export function MessagingProviders() {
  // The error is looked at first, since `stored` is undefined after a failed read too and would
  // otherwise look like endless loading.
  const { data: stored, isError, refetch } = useStoredSettings()
  if (isError) return <ErrorState onRetry={refetch} />
  // Saving before they are there would empty them.
  return stored ? <Accounts stored={stored} /> : <Loading rows={3} />
}

function Accounts({ stored }: { stored: StoredSettings }) {
  const store = useStoreSettings()
  // Holds just the fields touched since mounting. A missing key means untouched, an empty string
  // means emptied by hand.
  const [typed, setTyped] = useState<Partial<Record<SettingKey, string>>>({})
  const [isSaving, setSaving] = useState(false)

  // `??` lets a field emptied by hand stay empty, while `||` passes over an empty stored value.
  // With 'Support' stored as resend_from_name, this gives 'Support' when untouched and '' once
  // cleared; with nothing stored and nothing typed it gives SENDER.
  const shown = (key: SettingKey) =>
    typed[key] ?? (stored[key]?.value || (key === 'resend_from_name' ? SENDER : ''))

  const handleSaveMessagingProviders = async () => {
    // A cleared sender's name turns into SENDER only here, as `shown` leaves it empty. An empty
    // secret is dropped, because its stored value never reaches this screen and writing '' would
    // wipe it. An empty plain setting is kept, so that it can be cleared. Spaces count as empty: '
    // ' as twilio_auth_token sends nothing, as twilio_from_number it sends ''.
    const entries = providers
      .flatMap(({ fields }) => fields)
      .map(({ key }) => [key, shown(key).trim() || (key === 'resend_from_name' ? SENDER : '')] as const)
      .filter(([key, value]) => value || !isSecret(key))
    setSaving(true)
    try {
      await store(Object.fromEntries(entries))
      alert('Saved', 'Messaging provider settings saved.')
    } catch (error) {
      alert('Error', reasonOr('Failed to save messaging provider settings.')(error))
    }
    // Reached after a failure as well, since the catch ends it. `typed` is left as it was, so
    // another try needs no retyping.
    setSaving(false)
  }

  return (
    <View style={{ gap: space.xl }}>
      {providers.map(({ title, text, fields }) => (
        <View key={title} style={{ gap: space.m }}>
          <View>
            <Text variant="strong" level={3}>
              {title}
            </Text>
            <Text variant="small" color="secondary">
              {text}
            </Text>
          </View>
          {fields.map(({ key, ...field }) => (
            <View key={key} style={{ gap: space.s }}>
              <Field
                autoCapitalize="none"
                autoCorrect={false}
                autoComplete="off"
                {...field}
                secureTextEntry={isSecret(key)}
                value={shown(key)}
                onChangeText={value => setTyped({ ...typed, [key]: value })}
              />
              {isSecret(key) && <StoredMark isStored={stored[key]?.isStored ?? false} />}
            </View>
          ))}
        </View>
      ))}
      <Button
        title="Save Providers"
        icon="save-outline"
        loading={isSaving}
        onPress={handleSaveMessagingProviders}
      />
      <Tests isSaving={isSaving} />
    </View>
  )
}

/** Six digits. Nobody has to type them. */
const testCode = () => String(100_000 + Math.floor(Math.random() * 900_000))

/**
 * `isSaving` locks both tests, so that none starts while the settings it depends on are being
 * replaced.
 */
function Tests({ isSaving }: { isSaving: boolean }) {
  const member = useApp(state => state.currentUser)
  // The member's own number is just the starting value; a later change of `member` doesn't reach
  // the field.
  const [phone, setPhone] = useState(member?.phoneNumber ?? '')
  const [email, setEmail] = useState(member?.email ?? '')

  const handleTestSms = async () => {
    const phoneNumber = phone.trim()
    if (!phoneNumber) return alert('Missing Phone', 'Enter a phone number to send the test SMS to.')
    try {
      // The code lies between 100000 and 999999, so it has six digits without any padding.
      await askFunction('send-sms', { phoneNumber, code: testCode() }, 'SMS test failed')
      alert('Sent', `Test SMS sent to ${phoneNumber}.`)
    } catch (error) {
      alert('SMS Test Failed', reasonOr('Failed to send test SMS.')(error))
    }
  }

  const handleTestEmail = async () => {
    const address = email.trim()
    if (!address) return alert('Missing Email', 'Enter an email address to send the test email to.')
    try {
      await askFunction('send-email', { email: address, code: testCode() }, 'Email test failed')
      alert('Sent', `Test email sent to ${address}.`)
    } catch (error) {
      alert('Email Test Failed', reasonOr('Failed to send test email.')(error))
    }
  }

  return (
    <View style={{ gap: space.m }}>
      <View>
        <Text variant="strong" level={3}>
          Test Recipients
        </Text>
        <Text variant="small" color="secondary">
          These tests send a real SMS/email using your saved provider settings.
        </Text>
      </View>
      <Field
        label="Test SMS to (e.g. +1234567890)"
        keyboardType="phone-pad"
        autoComplete="off"
        value={phone}
        onChangeText={setPhone}
      />
      <TestButton title="Test SMS" disabled={isSaving} test={handleTestSms} />
      <Field
        label="Test Email to (you@example.com)"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        value={email}
        onChangeText={setEmail}
      />
      <TestButton title="Test Email" disabled={isSaving} test={handleTestEmail} />
    </View>
  )
}

interface TestButtonProps {
  title: string
  disabled: boolean
  test: () => Promise<void>
}

function TestButton({ title, disabled, test }: TestButtonProps) {
  // Each button has its own, so one test can run while the other is still under way.
  const [isTesting, setTesting] = useState(false)
  const run = () => {
    setTesting(true)
    // Needs no catch, as the handlers report their own failures. A missing recipient ends the
    // spinner too: the early return of an async function still resolves its promise.
    test().finally(() => setTesting(false))
  }
  return (
    <Button
      title={title}
      variant="tinted"
      icon="send-outline"
      loading={isTesting}
      disabled={disabled}
      onPress={run}
    />
  )
}
