/*
 * Lays out the entries of the registration form in a sheet and offers two ways on: back to the
 * form, or forward. It holds no state and changes no entry itself. A missing name or phone number
 * is spelled out as "Not provided", while an empty city, date of birth or photo leaves its row or
 * section out.
 */
import { View } from 'react-native'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import { relationshipLabel } from '#/state/registry/relationshipTypes'
import type { SearchResult } from '#/state/search/searchResults'
import { Button } from '#/ui/Button'
import { Fact } from '#/ui/Fact'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Photo } from '#/ui/Photo'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { SelectedPartner } from './PartnerStep'
import { birthInReview, birthInWords, type RegistrationForm } from './registrationForm'

interface Props {
  form: RegistrationForm
  /** Whom they chose from the search. */
  selected: SearchResult | null
  isOpen: boolean
  /**
   * Serves the Edit button and the sheet's own closing alike, so dismissing the sheet never counts
   * as agreement. In useRegistration it only hides the sheet, and the entries stay.
   */
  edit: () => void
  /**
   * Called by the continue button alone. In useRegistration it hides the sheet and moves to the
   * last step; the registration itself still waits for handleRegister.
   */
  accept: () => void
}

/** All that will be registered, before the member agrees to it. */
export function ReviewSheet({ form, selected, isOpen, edit, accept }: Props) {
  // Null when all three fields are empty, which hides the row. Day 5, month 7 and 1990 give
  // "5/7/1990" with "July 5, 1990" beneath. With the day missing it reads "Partial date provided",
  // and for 31/2/1990 the entries are shown as typed; in both cases birthInWords returns an empty
  // string for the second line.
  const birth = birthInReview(form)
  return (
    <Sheet
      visible={isOpen}
      title="Review Your Relationship Registration"
      onClose={edit}
      footer={
        <>
          <Button title="Edit" variant="outline" onPress={edit} />
          <Button title="Looks Good, Continue" onPress={accept} style={{ flex: 1 }} />
        </>
      }
    >
      <View style={{ gap: space.s }}>
        <Text variant="strong" level={3}>
          Partner Information
        </Text>
        {selected ? (
          // Of several with the same name, the face and the username tell which one.
          <SelectedPartner partner={selected} />
        ) : (
          <Fact label="Name:" value={form.partnerName || 'Not provided'} />
        )}
        <Fact label="Phone:" value={formatPhoneNumberForDisplay(form.partnerPhone) || 'Not provided'} />
        {form.partnerCity !== '' && <Fact label="City:" value={form.partnerCity} />}
        {birth && (
          <Fact label="Date of Birth:">
            <View>
              <Text variant="strong">{birth}</Text>
              <Text variant="small" color="secondary">
                {birthInWords(form)}
              </Text>
            </View>
          </Fact>
        )}
      </View>
      <View style={{ gap: space.s }}>
        <Text variant="strong" level={3}>
          Relationship Type
        </Text>
        <Text>{relationshipLabel(form.type)}</Text>
      </View>
      {form.partnerFacePhoto !== '' && (
        <View style={{ gap: space.s }}>
          <Text variant="strong" level={3}>
            Partner Photo
          </Text>
          <Photo
            uri={form.partnerFacePhoto}
            label="Your partner's face"
            style={{ width: 160, height: 160, borderRadius: radius.l }}
          />
        </View>
      )}
      <Notice tone="warning">
        Please review all information carefully. Once submitted, your partner will receive a notification to
        confirm this relationship.
      </Notice>
    </Sheet>
  )
}
