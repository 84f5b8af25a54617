/*
 * Shows one of two searches, by typed text or by a photo of a face, with the people found below.
 * Both search hooks run on every render, whichever mode is chosen, and the mode decides whose
 * answer reaches the list. The text is kept here, the photo in its hook, and changing the mode
 * clears the one that is left. Where there is nothing to ask, the list gets a held empty answer
 * together with the element to show in place of results.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { keyOfResult, type SearchResult } from '#/state/search/searchResults'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import type { IconName } from '#/ui/iconProps'
import { held, List, type ListQuery } from '#/ui/List'
import { column, space } from '#/ui/metrics'
import { PhotoField } from '#/ui/PhotoField'
import { Screen } from '#/ui/Screen'
import { SearchField } from '#/ui/SearchField'
import { Segmented } from '#/ui/Segmented'
import { Text } from '#/ui/Text'
import { Disclaimer } from './Disclaimer'
import { ResultCard } from './ResultCard'
import { useFaceSearch } from './useFaceSearch'
import { usePeopleSearch } from './usePeopleSearch'

type Mode = 'text' | 'face'

const modes: { value: Mode; title: string; icon: IconName }[] = [
  { value: 'text', title: 'Text Search', icon: 'text-outline' },
  { value: 'face', title: 'Face Search', icon: 'camera-outline' },
]

/** Whether somebody is in a registered relationship, by their name, number or face. */
export function SearchScreen() {
  const [mode, setMode] = useState<Mode>('text')
  const [text, setText] = useState('')
  // Called in face mode too, since hooks can't be skipped. The text is empty then, which disables
  // the query once the pause is over.
  const people = usePeopleSearch(text)
  const { photo, matches, handleFaceSearch, removePhoto } = useFaceSearch()

  // A mode that is opened again starts without old input. Removing the photo comes through here as
  // well, and so leads back to the text search.
  const changeMode = (next: Mode) => {
    if (next === 'text') removePhoto()
    else setText('')
    setMode(next)
  }

  // A refusal is swapped for an empty list, so that its reason stands where results would be.
  // Otherwise the trimmed text decides: two spaces give the invitation, "ben" without a match
  // gives the line that nobody was found. The two lists have different keys, or React would carry
  // the state of one over to the other when the mode changes.
  return (
    <Screen title="Search" subtitle="Find verified relationship statuses" tab fixed>
      <View style={styles.controls}>
        <Disclaimer />
        <Segmented label="Search by" options={modes} value={mode} onChange={changeMode} />
        {mode === 'text' && (
          <SearchField
            label="Search by name or phone number"
            placeholder="Search by name or phone number"
            value={text}
            onChange={setText}
          />
        )}
      </View>
      {mode === 'text' ? (
        <Results
          key="text"
          query={text.trim() && !people.refusal ? people : held([])}
          empty={
            people.refusal ? (
              <EmptyState icon="search" tone="neutral" title="Can't Search Right Now" text={people.refusal} />
            ) : text.trim() ? (
              noPeople
            ) : (
              invitation
            )
          }
        />
      ) : (
        <Results
          key="face"
          query={photo ? matches : held([])}
          empty={photo ? noFaces : faceInvitation}
          header={
            <FacePhoto
              uri={photo?.uri}
              isSearching={matches.isFetching}
              onPick={handleFaceSearch}
              onRemove={() => changeMode('text')}
            />
          }
        />
      )}
    </Screen>
  )
}

interface FacePhotoProps {
  uri: string | undefined
  isSearching: boolean
  /**
   * Serves the field and the button for another search. A pick that yields nothing leaves the
   * present photo in place.
   */
  onPick: () => void
  onRemove: () => void
}

/** Asks for a photo, then makes room for those who are found by it. */
function FacePhoto({ uri, isSearching, onPick, onRemove }: FacePhotoProps) {
  // One field for both layouts: alone before a photo is chosen, then 140 wide with the status or
  // the button beside it.
  const field = (
    <PhotoField
      title="Upload Photo to Search"
      hint="Find people by their face photo"
      uri={uri}
      busy={isSearching}
      onPick={onPick}
      onRemove={onRemove}
    />
  )
  if (!uri) return <View style={styles.face}>{field}</View>
  return (
    <View style={[styles.face, styles.chosen]}>
      <View style={styles.photo}>{field}</View>
      <View style={styles.beside}>
        {isSearching ? (
          <Text role="status" color="secondary">
            Looking for this face in the registry…
          </Text>
        ) : (
          <Button title="Search Again" variant="tinted" icon="search" onPress={onPick} />
        )}
      </View>
    </View>
  )
}

interface ResultsProps {
  query: ListQuery<SearchResult>
  empty: React.ReactElement
  header?: React.ReactElement
}

/**
 * Both modes list through this, so a person found by face gets the same card and key as one found
 * by text.
 */
const Results = (props: ResultsProps) => (
  <List {...props} gap={space.m} keyOf={keyOfResult} renderItem={result => <ResultCard result={result} />} />
)

const invitation = (
  <EmptyState
    icon="search"
    title="Search for People"
    text="Enter a name or phone number to search for verified relationships"
  />
)
const noPeople = (
  <EmptyState
    icon="search"
    tone="neutral"
    title="No Results Found"
    text="Try searching with a different name or phone number"
  />
)
const faceInvitation = (
  <EmptyState
    icon="camera-outline"
    title="Search by Face"
    text="Upload a photo to find people using AI face recognition"
  />
)
/**
 * Handed on only while a photo is chosen. A failed search takes its photo away, which brings back
 * the face invitation instead of this.
 */
const noFaces = (
  <EmptyState
    icon="image-outline"
    tone="neutral"
    title="No Face Matches Found"
    text="No matching faces found. Try a different photo or ensure the face is clearly visible."
  />
)

const styles = StyleSheet.create({
  controls: {
    width: '100%',
    maxWidth: column.regular,
    alignSelf: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingTop: space.m,
  },
  face: { paddingBottom: space.l },
  chosen: { flexDirection: 'row', alignItems: 'center', gap: space.l },
  photo: { width: 140 },
  beside: { flex: 1 },
})
