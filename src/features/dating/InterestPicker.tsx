/*
 * Lets the member choose several interests from a catalogue that can be narrowed to one category.
 * The open category is state in here, while the chosen names belong to the parent and go back to
 * it through the change handler.
 */
import { useState } from 'react'
import { ScrollView } from 'react-native'
import { asSentence } from '#/lib/text'
import { Button } from '#/ui/Button'
import { Chip } from '#/ui/Chip'
import { space } from '#/ui/metrics'
import { PickSeveral } from '#/ui/Pick'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useDatingInterests } from './datingCatalogues'

const ALL = 'All'

interface Props {
  /**
   * Names of interests, not ids: the options below use the name as their value.
   */
  values: string[]
  onChange: (values: string[]) => void
}

/** The catalogue's interests, by category. What is chosen stays so while another category shows. */
export function InterestPicker({ values, onChange }: Props) {
  const { data: interests, isError, refetch } = useDatingInterests()
  const [open, setOpen] = useState(ALL)

  // An error counts only without data, so a failed refetch doesn't take a loaded catalogue away.
  if (!interests) {
    return isError ? (
      <>
        <Text color="secondary">The interests didn't load.</Text>
        <Button title="Try again" variant="tinted" size="small" icon="refresh" onPress={() => refetch()} />
      </>
    ) : (
      <Loading rows={2} />
    )
  }

  // Empty arrays vanish in the flattening and the set drops repeats: Sport, null, Music, Sport
  // gives Sport, Music.
  const categories = [...new Set(interests.flatMap(({ category }) => category ?? []))]
  // An interest without a category shows only under All.
  const shown = interests.filter(({ category }) => open === ALL || category === open)
  return (
    <>
      {categories.length > 0 && (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={{ gap: space.s }}
        >
          {[ALL, ...categories].map(category => (
            <Chip
              key={category}
              role="radio"
              title={asSentence(category)}
              selected={category === open}
              onPress={() => setOpen(category)}
            />
          ))}
        </ScrollView>
      )}
      <PickSeveral
        options={shown.map(({ name, icon_emoji }) => ({
          value: name,
          title: icon_emoji ? `${icon_emoji} ${name}` : name,
        }))}
        values={values}
        onChange={onChange}
      />
    </>
  )
}
