/*
 * Lets super admins set up the SMS and the email service on one screen. The two ServiceForm
 * constants describe the forms, useServices loads the stored rows, and each ServiceSection gets
 * the row whose service_type matches its form. Loading and its failure are dealt with here, while
 * editing and saving happen inside the sections.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { alert } from '#/lib/dialogs'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { type ServiceForm, ServiceSection } from './ServiceSection'
import { useServices } from './verificationServices'

const TITLE = 'Verification Services'

/**
 * Each key names an entry in the stored config as well as in what is saved, so renaming one would
 * leave its field empty for rows that are already stored. The labels and placeholders can change
 * freely.
 */
const sms: ServiceForm = {
  service: 'sms',
  provider: 'twilio',
  name: 'SMS',
  heading: 'SMS Service (Twilio)',
  icon: 'call-outline',
  text: 'Configure Twilio for phone number verification via SMS',
  fields: [
    { key: 'account_sid', label: 'Account SID', placeholder: `AC${'x'.repeat(32)}` },
    { key: 'auth_token', label: 'Auth Token', placeholder: 'Your Twilio Auth Token', isSecret: true },
    {
      key: 'phone_number',
      label: 'Twilio Phone Number',
      placeholder: '+1234567890',
      keyboardType: 'phone-pad',
    },
  ],
}

/**
 * Of these fields, from_name alone sets autoCapitalize, since a sender's name starts its words
 * with capitals while a key or an address must stay as typed.
 */
const email: ServiceForm = {
  service: 'email',
  provider: 'resend',
  name: 'Email',
  heading: 'Email Service (Resend)',
  icon: 'mail-outline',
  text: 'Configure Resend for email verification codes',
  fields: [
    { key: 'api_key', label: 'API Key', placeholder: `re_${'x'.repeat(20)}`, isSecret: true },
    {
      key: 'from_email',
      label: 'From Email',
      placeholder: 'noreply@yourdomain.com',
      keyboardType: 'email-address',
    },
    { key: 'from_name', label: 'From Name', placeholder: 'Tethervow', autoCapitalize: 'words' },
  ],
}

/**
 * The lines also serve as React keys, so no two may be the same.
 */
const instructions = [
  'For SMS: Get your credentials from Twilio dashboard',
  'For Email: Get your API key from Resend dashboard',
  'Make sure to verify your domain in Resend',
  'Test the services after configuration',
]

/** Where super admins say how verification codes are delivered. */
export const VerificationServicesScreen = () => (
  <StaffGate title={TITLE} text="Only Super Admins can configure services" atLeast="super_admin">
    <VerificationServices />
  </StaffGate>
)

function VerificationServices() {
  const { data: services, isPending, isError } = useServices()
  // Run as an effect on isError, the alert comes up once when loading fails and not again on each
  // render.
  useEffect(() => {
    if (isError) alert('Error', 'Failed to load service configurations')
  }, [isError])

  // The forms wait until the query has settled. Shown earlier, they would look as if nothing were
  // stored.
  if (isPending) {
    return (
      <Screen title={TITLE}>
        <View
          role="status"
          style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.m }}
        >
          <Spinner size="large" />
          <Text color="secondary">Loading configurations...</Text>
        </View>
      </Screen>
    )
  }
  // After a failed load services is undefined, so both sections get no stored row and start empty
  // beneath the alert.
  return (
    <Screen title={TITLE}>
      <ServiceSection form={sms} stored={services?.find(({ service_type }) => service_type === 'sms')} />
      <ServiceSection form={email} stored={services?.find(({ service_type }) => service_type === 'email')} />
      <Notice title="📝 Setup Instructions">
        <View>
          {instructions.map(line => (
            <Text key={line} variant="small">{`• ${line}`}</Text>
          ))}
        </View>
      </Notice>
    </Screen>
  )
}
