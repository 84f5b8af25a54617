/*
 * Decides what a member sees on the way to a certificate: a spinner, a refusal for relationships
 * that are not verified, an invitation to take the couple selfie, or the certificate itself. The
 * checks run in that order, each relying on the ones before. The certificate is fetched by the
 * route's id, and the names, type and start date are taken from the member's own relationship.
 */
import { router, useLocalSearchParams } from 'expo-router'
import { useWindowDimensions, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { space, WIDE_WINDOW } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Spinner } from '#/ui/Spinner'
import { Certificate } from './Certificate'
import { useCertificate } from './coupleCertificate'
import { useOwnRelationship } from './useOwnRelationship'

/** A couple's certificate, or the way to one. */
export function CertificateScreen() {
  const { relationshipId } = useLocalSearchParams<{ relationshipId: string }>()
  const { me, relationship, isLoading } = useOwnRelationship()
  // Follows the window as it is resized or turned. A width of exactly WIDE_WINDOW already counts
  // as wide.
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  const { data: certificate, isPending } = useCertificate(relationshipId)

  // Waits for the member, the relationship and the certificate together, so that neither message
  // below flashes up while an answer is still on its way.
  if (isLoading || isPending || !me) {
    return (
      <Screen title="Certificate">
        <Spinner size="large" style={{ flexGrow: 1 }} />
      </Screen>
    )
  }
  // The optional chaining sends a missing relationship here too. Past this point the relationship
  // is known to exist, which the certificate's props rely on.
  if (relationship?.status !== 'verified') {
    return (
      <Screen title="Certificate">
        <EmptyState icon="ribbon-outline" title="Only verified relationships can generate certificates" />
      </Screen>
    )
  }
  if (!certificate) {
    return (
      <Screen title="Couple Certificate">
        <EmptyState
          icon="ribbon-outline"
          title="No Certificate Yet"
          text="Complete couple selfie verification to generate your official certificate"
          action={
            <Button
              title="Start Verification"
              icon="camera-outline"
              onPress={() =>
                router.push({ pathname: '/verification/couple-selfie', params: { relationshipId } })
              }
            />
          }
        />
      </Screen>
    )
  }
  // In a wide window the certificate takes the room left beside a 176 wide column of buttons.
  // Otherwise the buttons go below it and share one row equally.
  return (
    <Screen title="Couple Certificate" width={wide ? 'regular' : 'narrow'}>
      <View style={wide ? { flexDirection: 'row', gap: space.xl } : { gap: space.l }}>
        <View style={{ flex: wide ? 1 : undefined }}>
          <Certificate
            id={certificate.id}
            names={[me.fullName, relationship.partnerName]}
            type={relationship.type}
            since={relationship.startDate}
            issued={certificate.issued_at}
            photo={certificate.verification_selfie_url}
          />
        </View>
        <View style={{ flexDirection: wide ? 'column' : 'row', gap: space.m, width: wide ? 176 : undefined }}>
          <Button
            title="Download"
            icon="download-outline"
            onPress={() => alert('Success', 'Certificate download coming soon!')}
            style={!wide && { flex: 1 }}
          />
          <Button
            title="Share"
            icon="share-social-outline"
            variant="outline"
            onPress={() => alert('Share', 'Share functionality coming soon!')}
            style={!wide && { flex: 1 }}
          />
        </View>
      </View>
    </Screen>
  )
}
