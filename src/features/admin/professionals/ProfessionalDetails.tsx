/*
 * Lays out the facts about a professional for both the application sheet and the profile sheet.
 * The two kinds of item keep their texts and files in different places, so detailsOf first brings
 * them to one shape. Missing name, email and role read 'N/A', while a missing bio, location or
 * credential list is left out.
 */
import { View } from 'react-native'
import { CredentialFile } from '#/features/professionals/CredentialFile'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { type Application, detailsOf, type Profile } from './professionals'
import { StatusBadge } from './StatusBadge'

interface Props {
  /**
   * The kind is told apart by its keys: only the profile query selects is_active, so the service
   * status appears for profiles alone.
   */
  item: Application | Profile
  /**
   * Passed in because an application has it on the joined user and a profile in its own full_name.
   */
  name: string | null | undefined
  /**
   * Comes from status on an application and from approval_status on a profile.
   */
  status: string
}

/** Everything that staff decide by, with the documents to open. */
export function ProfessionalDetails({ item, name, status }: Props) {
  // Credentials and documents are used as arrays below without a null check; for applications
  // detailsOf puts an empty list where one is missing.
  const { bio, location, credentials, documents } = detailsOf(item)
  return (
    <>
      <View style={{ gap: space.s }}>
        <Text variant="heading">User Information</Text>
        <Fact label="Name:" value={name || 'N/A'} />
        <Fact label="Email:" value={item.email || 'N/A'} />
        <Fact label="Applied for Role:" value={item.role?.name || 'N/A'} />
        <Fact label="Approval Status:">
          <StatusBadge status={status} />
        </Fact>
        {'is_active' in item && (
          <Fact label="Service Status:">
            <Text variant="strong" color={item.is_active ? 'on-success' : 'on-danger'}>
              {item.is_active ? 'ACTIVE' : 'PAUSED'}
            </Text>
          </Fact>
        )}
      </View>
      <View style={{ gap: space.s }}>
        <Text variant="heading">Application Details</Text>
        {bio && <Words title="Bio:" text={bio} />}
        {location && <Words title="Location:" text={location} />}
        {credentials.length > 0 && (
          <Words title="Credentials:" text={credentials.map(credential => `• ${credential}`).join('\n')} />
        )}
        {documents.map(document => (
          <CredentialFile key={document.url} document={document} />
        ))}
        {!documents.length && (
          <Text variant="small" color="secondary">
            No documents
          </Text>
        )}
      </View>
    </>
  )
}

const Words = ({ title, text }: { title: string; text: string }) => (
  <View>
    <Text variant="label" color="secondary">
      {title}
    </Text>
    <Text>{text}</Text>
  </View>
)
