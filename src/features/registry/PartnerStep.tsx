/*
 * Lets the member pick a partner from search results or type a name by hand. The search text is
 * local state that feeds usePartnerSearch; its results become rows, and pressing a row hands that
 * person to the shared registration. While somebody is selected, their card stands in place of the
 * manual name form, so only one of the two ways to name a partner is on screen. The search field
 * itself stays, so another person can be chosen without clearing the first. The phone step reuses
 * the card for the selected partner.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { timeAgo } from '#/lib/dates'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import { aRelationship } from '#/state/registry/relationshipTypes'
import { keyOfResult, type SearchResult } from '#/state/search/searchResults'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { VerifiedMark } from '#/ui/VerifiedMark'
import { Tip, TipLines } from './Tip'
import { usePartnerSearch } from './usePartnerSearch'
import type { Registration } from './useRegistration'

const tips = [
  'Search by their full name, username, or phone number',
  "If they're registered, select them from the search results",
  "If they're not registered, enter their name manually",
  'Make sure you have their consent before registering',
  'Use their legal name for accurate verification',
]

/** Finds the partner among the members, or takes a name. */
export function PartnerStep({ form, change, selected, selectPartner, tip, handleNext }: Registration) {
  // Lives only as long as this step is mounted. The selection and the typed name come in through
  // the props instead, so they outlast a move to another step.
  const [text, setText] = useState('')
  // Gets the text after each keystroke, so any holding back of requests has to happen inside the
  // hook.
  const { results, joined, isSearching, foundNobody, failure, searchAgain } = usePartnerSearch(text)

  // Stores the person first, then empties the field, so that the hook no longer receives the text
  // that found them.
  const select = (person: SearchResult) => {
    selectPartner(person)
    setText('')
  }

  // `joined` has two uses: its presence shows the warning about namesakes, and it is the lookup,
  // by person id, for the date each row displays. Without it the rows get undefined and leave that
  // line out. The retry button wraps searchAgain in an arrow function so that the press event is
  // not passed on as its argument.
  return (
    <>
      <View style={{ gap: space.s }}>
        <Tip
          label="Search Partner by Username, Name, or Phone"
          title="Tips for Finding Your Partner"
          {...tip}
        >
          <TipLines lines={tips} />
        </Tip>
        <Field
          label="Search Partner by Username, Name, or Phone"
          hideLabel
          icon="search"
          placeholder="Search by username, name, or phone..."
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          autoFocus
          value={text}
          onChangeText={setText}
        />
        {isSearching && <Spinner />}
        {foundNobody && (
          <Text variant="small" color="secondary" role="status">
            Nobody was found. You can enter their name below.
          </Text>
        )}
      </View>

      {failure && (
        <Notice tone="warning">
          <Text variant="small" role="alert">
            {failure}
          </Text>
          <Button title="Try again" variant="plain" size="small" onPress={() => searchAgain()} />
        </Notice>
      )}

      {joined && (
        <Notice icon="people-outline">
          Several people have the same name. Search by phone number to be sure that you choose the right one.
        </Notice>
      )}
      {results.length > 0 && (
        <Card style={{ gap: 0, paddingVertical: space.s }}>
          {results.map(person => (
            <PersonRow
              key={keyOfResult(person)}
              person={person}
              joined={joined?.get(person.id ?? '')}
              onPress={() => select(person)}
            />
          ))}
        </Card>
      )}

      {selected ? (
        <SelectedPartner partner={selected} onClear={() => selectPartner(null)} />
      ) : (
        <>
          <Text variant="label" color="secondary" align="center">
            OR
          </Text>
          <Form onSubmit={handleNext}>
            <Field
              label="Enter Partner's Full Name Manually"
              placeholder="Enter partner's name"
              autoCapitalize="words"
              autoComplete="off"
              maxLength={200}
              value={form.partnerName}
              onChangeText={partnerName => change({ partnerName })}
            />
          </Form>
        </>
      )}
    </>
  )
}

interface RowProps {
  person: SearchResult
  /** Tells namesakes apart. */
  joined: string | undefined
  onPress: () => void
}

/**
 * The contact line is there for everybody; the other two lines depend on the person. The joining
 * date appears only if one was passed, and the relationship type only for somebody who is not a
 * registered user. A leading "Just" from timeAgo is put in lower case because it lands in
 * mid-sentence: "Just now" becomes "Joined just now".
 */
function PersonRow({ person, joined, onPress }: RowProps) {
  const { fullName, profilePicture, isRegisteredUser, relationshipType, verifications } = person
  return (
    <ListRow
      title={fullName}
      leading={<Avatar name={fullName} uri={profilePicture} />}
      subtitle={
        <>
          <Contact person={person} />
          {joined && (
            <Text variant="small" color="secondary">
              Joined {timeAgo(joined).replace('Just', 'just')}
            </Text>
          )}
          {!isRegisteredUser && relationshipType && (
            <Text variant="small" color="secondary">
              Partner in {aRelationship(relationshipType)}
            </Text>
          )}
        </>
      }
      trailing={
        <>
          {!isRegisteredUser && <Badge title="Not Registered" />}
          {verifications.phone && <VerifiedMark label="Phone verified" size={20} />}
        </>
      }
      onPress={onPress}
    />
  )
}

const Contact = ({ person: { username, phoneNumber } }: { person: SearchResult }) => (
  <Text variant="small" color="secondary">
    {[username && `@${username}`, formatPhoneNumberForDisplay(phoneNumber)].filter(Boolean).join('  ·  ')}
  </Text>
)

interface SelectedProps {
  partner: SearchResult
  /**
   * Leave it out to show the card without its close button, as the phone step does.
   */
  onClear?: () => void
}

export const SelectedPartner = ({ partner, onClear }: SelectedProps) => (
  <Card>
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.l }}>
      <Avatar name={partner.fullName} uri={partner.profilePicture} size={60} />
      <View style={{ flex: 1 }}>
        <Text variant="heading" level={3}>
          {partner.fullName}
        </Text>
        <Contact person={partner} />
      </View>
      {onClear && <IconButton icon="close" label="Clear selection" onPress={onClear} />}
    </View>
  </Card>
)
