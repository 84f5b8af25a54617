/*
 * Shows the documents to accept during sign-up, each with a checkbox, and a plain statement if
 * there are none. It holds no state: the parent owns the accepted list and changes it through
 * onToggle.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import type { LegalDocument } from '#/lib/legalAcceptance'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { LegalAcceptanceCheckbox } from './LegalAcceptanceCheckbox'

interface Props {
  documents: LegalDocument[] | undefined
  isLoading: boolean
  /**
   * Compared by identity, so it has to hold the very objects from documents; an equal copy would
   * show as unticked.
   */
  accepted: LegalDocument[]
  onToggle: (document: LegalDocument, isAccepted: boolean) => void
}

/** What somebody agrees to by signing up. */
export function SignUpDocuments({ documents, isLoading, accepted, onToggle }: Props) {
  if (isLoading) {
    return (
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
        <Spinner size="small" />
        <Text color="secondary">Loading documents...</Text>
      </View>
    )
  }
  // An empty list and one that is undefined after loading both end here.
  if (!documents?.length) {
    return (
      <Text variant="small" color="secondary" align="center">
        By signing up, you agree to verify your relationship status and maintain transparency with your
        partner.
      </Text>
    )
  }
  // The route gets no from parameter, so the document opens without the "Back to accept" button.
  return (
    <View style={{ gap: space.m }}>
      <View style={{ gap: space.xs }}>
        <Text variant="heading">Legal Documents</Text>
        <Text variant="small" color="secondary">
          Please review and accept the required documents to create your account
        </Text>
      </View>
      {documents.map(document => (
        <LegalAcceptanceCheckbox
          key={document.id}
          document={document}
          isAccepted={accepted.includes(document)}
          onToggle={(_id, isAccepted) => onToggle(document, isAccepted)}
          onViewDocument={({ slug }) => router.push(`/legal/${slug}`)}
          required={document.isRequired}
        />
      ))}
    </View>
  )
}
