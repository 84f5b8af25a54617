/*
 * Holds the form steps for applying as a professional: role, account details, profile text and
 * credentials. The steps get their values from the caller and report changes back, so what is
 * entered outlives a step that is taken off the screen. The credentials step keeps two things to
 * itself, the text not yet added and the number of running uploads. The role chosen in the first
 * step also shapes the credentials step, through its requirement and its disclaimer.
 */
import { useRef, useState } from 'react'
import { type TextInput, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import type { ProfessionalRole } from '#/state/professionals/roles'
import type { User } from '#/state/records'
import { useAuth } from '#/state/session/useAuth'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Choices } from '#/ui/Choices'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import type { Application } from './application'
import { CredentialFile } from './CredentialFile'
import { uploadCredential } from './credentialDocuments'

const Head = ({ title, text }: { title: string; text: string }) => (
  <View style={{ gap: space.xs }}>
    <Text variant="title" level={2}>
      {title}
    </Text>
    <Text color="secondary">{text}</Text>
  </View>
)

interface RoleProps {
  roles: ProfessionalRole[]
  role: ProfessionalRole | undefined
  /**
   * Gets undefined when the chosen id matches none of `roles`.
   */
  onChoose: (role: ProfessionalRole | undefined) => void
}

/**
 * The choices work with ids, but the caller gets the whole role back, because the credentials step
 * reads further fields from it. Empty parts of the subtitle are filtered out before joining: a
 * role with a category, no description and required credentials gets two lines, without a blank
 * one between them.
 */
export const RoleStep = ({ roles, role, onChoose }: RoleProps) => (
  <>
    <Head
      title="Choose Your Professional Role"
      text="Select the role that best matches your expertise and qualifications"
    />
    <Choices
      label="Professional role"
      value={role?.id}
      options={roles.map(one => ({
        value: one.id,
        title: one.name,
        subtitle: [one.category, one.description, one.requires_credentials && 'Credentials Required']
          .filter(Boolean)
          .join('\n'),
      }))}
      onChange={id => onChoose(roles.find(one => one.id === id))}
    />
  </>
)

interface Account {
  fullName: string
  phoneNumber: string
}

/**
 * `me` is the member as stored and `account` what is being typed; comparing the two shows whether
 * the phone number has been changed.
 */
interface AccountProps {
  me: User
  account: Account
  onChange: (fields: Partial<Account>) => void
}

/** Only what is proven is called so: a number that is being changed isn't. */
export function AccountStep({ me, account, onChange }: AccountProps) {
  // Lets the pencil button put the cursor into the name field, which can be edited without it as
  // well.
  const name = useRef<TextInput>(null)
  // Either source is enough: the signed-in session or the member's own record. The address can't
  // be edited here, so unlike the phone number it needs no comparison.
  const isProvenAddress = useAuth().user?.emailVerified || me.verifications.email
  // The stored proof belongs to the stored number. Changing one digit removes the badge and typing
  // the old number again brings it back; spaces around it don't count.
  const isProvenPhone = me.verifications.phone && account.phoneNumber.trim() === me.phoneNumber
  return (
    <>
      <Head title="Verify Your Information" text="Review and update your account information if needed" />
      <Field
        ref={name}
        label="Full Name"
        hint="This will appear on your professional profile"
        placeholder="Your full name"
        autoComplete="name"
        maxLength={200}
        value={account.fullName}
        onChangeText={fullName => onChange({ fullName })}
        trailing={
          <IconButton icon="pencil" label="Edit your name" size={18} onPress={() => name.current?.focus()} />
        }
      />
      <Card>
        <Fact label="Email Address">{isProvenAddress && <Verified />}</Fact>
        <Text>{me.email}</Text>
        {isProvenAddress && (
          <Text variant="small" color="secondary">
            Verified and secure
          </Text>
        )}
      </Card>
      <View style={{ gap: space.s }}>
        <Field
          label="Phone Number"
          hint="Used for verification and notifications"
          placeholder="+1 (555) 123-4567"
          keyboardType="phone-pad"
          autoComplete="tel"
          maxLength={50}
          value={account.phoneNumber}
          onChangeText={phoneNumber => onChange({ phoneNumber })}
        />
        {isProvenPhone && <Verified />}
      </View>
    </>
  )
}

const Verified = () => <Badge title="Verified" tone="success" icon="checkmark-circle" />

interface FormProps {
  form: Application
  /**
   * The function form receives the form as it stands when the change is applied. Lists need it,
   * above all after an upload, when the `form` of the render that started it may be outdated.
   */
  onChange: (fields: Partial<Application> | ((before: Application) => Partial<Application>)) => void
}

/**
 * Used for both the field's limit and the counter, so the two can't disagree.
 */
const LONGEST_BIO = 500

/**
 * The counter shows `length`, which counts UTF-16 units, not visible characters: a simple emoji
 * such as a smiley uses up 2 of the 500.
 */
export const ProfileStep = ({ form, onChange }: FormProps) => (
  <>
    <Head
      title="Create Your Professional Profile"
      text="Tell us about your professional background and experience"
    />
    <View style={{ gap: space.xs }}>
      <Field
        label="Professional Bio *"
        hint="Share your expertise, experience, and what makes you unique"
        placeholder="e.g., Licensed therapist with 10+ years of experience helping couples navigate relationship challenges..."
        lines={8}
        maxLength={LONGEST_BIO}
        value={form.bio}
        onChangeText={bio => onChange({ bio })}
      />
      <Text variant="caption" color="secondary" align="right">
        {form.bio.length}/{LONGEST_BIO}
      </Text>
    </View>
    <Field
      label="Location (Optional)"
      hint="City and country where you provide services"
      placeholder="e.g., New York, USA"
      icon="location-outline"
      maxLength={200}
      value={form.location}
      onChangeText={location => onChange({ location })}
    />
  </>
)

export function CredentialsStep({ userId, form, onChange }: FormProps & { userId: string }) {
  // Not part of the form until it is added, so text left standing in the field isn't among the
  // credentials and is gone when the step unmounts.
  const [typed, setTyped] = useState('')
  // A count and not a flag, because the row can be pressed again during an upload. With two
  // running it goes 0, 1, 2, and the first to finish leaves 1, so "Uploading…" stays until the
  // second is done.
  const [uploads, setUploads] = useState(0)
  // Changes the wording of this step; adding nothing isn't prevented here.
  const isRequired = form.role?.requires_credentials

  const handleAddCredential = () => {
    const credential = typed.trim()
    // Blank input is ignored and stays in the field. The same credential may be added twice, as
    // nothing here looks for duplicates.
    if (!credential) return
    onChange(before => ({ credentials: [...before.credentials, credential] }))
    setTyped('')
  }

  const handleUploadDocument = async () => {
    setUploads(count => count + 1)
    try {
      const document = await uploadCredential(userId)
      // Without a document nothing is added and no message appears; a failed upload is reported by
      // the catch instead.
      if (document) {
        // Appends to the list as it is now, not as it was when the upload began. Otherwise, of two
        // overlapping uploads, the later one to finish would drop the other's document.
        onChange(before => ({ credentialDocuments: [...before.credentialDocuments, document] }))
        alert('Success', 'Document uploaded successfully')
      }
    } catch (error) {
      console.warn('Error uploading document:', error)
      alert('Error', 'Failed to upload document')
    }
    // Runs after success, after an empty result and after a failure, because the catch doesn't
    // rethrow. Each start is matched by one decrease, so the count returns to 0.
    setUploads(count => count - 1)
  }

  // Credentials are removed by position, since equal texts can't be told apart: from A, B, A,
  // removing the last leaves A, B, where a filter by text would leave B alone.
  // `submitBehavior="submit"` keeps the cursor in the field after the return key, so several can
  // be entered in a row.
  return (
    <>
      <Head
        title={isRequired ? 'Add Your Credentials' : 'Credentials (Optional)'}
        text={
          isRequired
            ? 'This role requires professional credentials. Please add your certifications, licenses, or qualifications.'
            : 'Add any professional credentials, certifications, or licenses you hold'
        }
      />
      {form.credentials.length > 0 && (
        <Card style={{ gap: 0 }}>
          {form.credentials.map((credential, index) => (
            <ListRow
              // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand there twice
              key={index}
              icon="ribbon-outline"
              title={credential}
              trailing={
                <IconButton
                  icon="close"
                  label={`Remove ${credential}`}
                  onPress={() =>
                    onChange(before => ({
                      credentials: before.credentials.filter((_, one) => one !== index),
                    }))
                  }
                />
              }
            />
          ))}
        </Card>
      )}
      <View style={{ flexDirection: 'row', alignItems: 'flex-end', gap: space.s }}>
        <Field
          label="Credential"
          placeholder="e.g., Licensed Marriage and Family Therapist"
          maxLength={500}
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={handleAddCredential}
          submitBehavior="submit"
          style={{ flex: 1 }}
        />
        <Button title="Add" variant="tinted" onPress={handleAddCredential} />
      </View>
      <Card>
        <ListRow
          icon="cloud-upload-outline"
          title="Upload Credential Document"
          subtitle={uploads ? 'Uploading…' : 'PDF, JPG, or PNG files accepted'}
          onPress={handleUploadDocument}
        />
        {form.credentialDocuments.map(document => (
          <CredentialFile key={document.url} document={document} />
        ))}
      </Card>
      {form.role?.disclaimer_text && (
        <Notice title="Important Notice" tone="warning">
          {form.role.disclaimer_text}
        </Notice>
      )}
    </>
  )
}
