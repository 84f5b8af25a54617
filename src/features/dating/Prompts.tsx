/*
 * Edits a list of questions and answers that the caller owns. Nothing is kept in state here: an
 * edit builds a new array for onChange, and the screen changes once the caller passes that array
 * back in. Entries are told apart by object identity, so two with the same question are answered
 * and removed separately.
 */
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import type { Prompt } from './datingProfiles'
import { promptQuestions } from './profileOptions'

/**
 * Only hides the add button; a longer list that is passed in is still shown in full.
 */
const MOST_PROMPTS = 3

interface Props {
  prompts: Prompt[]
  onChange: (prompts: Prompt[]) => void
}

/** Questions drawn at random, with the member's answers. */
export function Prompts({ prompts, onChange }: Props) {
  const add = () => {
    // Math.random() stays below 1, so the index runs from 0 to length - 1. With no questions at
    // all it reads undefined, and nothing is added.
    const question = promptQuestions[Math.floor(Math.random() * promptQuestions.length)]
    if (question) onChange([...prompts, { question, answer: '' }])
  }
  return (
    <>
      {prompts.map((prompt, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same question can stand there twice
        <View key={place} style={{ gap: space.xs }}>
          <Field
            label={prompt.question}
            placeholder="Your answer..."
            lines={2}
            maxLength={200}
            value={prompt.answer}
            onChangeText={answer => onChange(prompts.map(one => (one === prompt ? { ...one, answer } : one)))}
          />
          <Button
            title="Remove"
            accessibilityLabel={`Remove "${prompt.question}"`}
            variant="plain"
            tone="danger"
            size="small"
            onPress={() => onChange(prompts.filter(one => one !== prompt))}
            style={{ alignSelf: 'flex-start' }}
          />
        </View>
      ))}
      {prompts.length < MOST_PROMPTS && (
        <Button title="Add Prompt" variant="tinted" icon="add" onPress={add} />
      )}
    </>
  )
}
