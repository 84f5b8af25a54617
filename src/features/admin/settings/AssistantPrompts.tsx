import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { reasonOr } from '#/features/admin/staffAction'
import { alert, confirm } from '#/lib/dialogs'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { getEdgeFunctionErrorMessage } from './functionError'
import {
  generateSuggestion,
  reviewSuggestion,
  rolloutOf,
  type Suggestion,
  savePrompt,
  useCurrentPrompt,
  usePromptSuggestions,
} from './prompts'
import { SuggestionCard } from './SuggestionCard'

/** What the assistant is told before every conversation. Each save is a new version, for a share of the members. */
export function AssistantPrompts() {
  const current = useCurrentPrompt()
  const suggestions = usePromptSuggestions()
  const [typedPrompt, setTypedPrompt] = useState<string>()
  const [typedRollout, setTypedRollout] = useState<string>()
  const [busy, setBusy] = useState<'saving' | 'generating'>()
  /** The suggestion that is being decided. */
  const [working, setWorking] = useState<string>()

  const prompt = typedPrompt ?? current.data?.prompt ?? ''
  const rollout = typedRollout ?? String(current.data?.rollout_percent ?? 100)

  const { error: loadError } = suggestions
  useEffect(() => {
    if (loadError) alert('Error', reasonOr('Failed to load prompt suggestions.')(loadError))
  }, [loadError])

  const handleSaveAiPrompt = async () => {
    const text = prompt.trim()
    if (!text) return alert('Missing Prompt', 'Please enter the AI system prompt.')
    setBusy('saving')
    try {
      await savePrompt(text, rolloutOf(rollout))
      alert('Saved', 'New AI prompt version saved.')
    } catch (error) {
      alert('Error', reasonOr('Failed to save AI prompt.')(error))
    }
    setBusy(undefined)
  }

  const handleGeneratePromptSuggestion = async () => {
    setBusy('generating')
    try {
      await generateSuggestion()
      alert('Suggestion created', 'A new prompt suggestion is saved for review in the database.')
    } catch (error) {
      alert('Error', await getEdgeFunctionErrorMessage(error))
    }
    setBusy(undefined)
  }

  const decide = async ({ id }: Suggestion, approve: boolean, done: () => void) => {
    setWorking(id)
    try {
      await reviewSuggestion(id, approve, rolloutOf(rollout))
      done()
    } catch (error) {
      alert('Error', reasonOr(`Failed to ${approve ? 'approve' : 'reject'} suggestion.`)(error))
    }
    // After a refusal too: a colleague may have decided it.
    await suggestions.refetch()
    setWorking(undefined)
  }

  const handleApproveSuggestion = async (suggestion: Suggestion) => {
    const text = suggestion.suggested_prompt.trim()
    if (!text) return alert('Error', 'Suggestion is empty.')
    const isSure = await confirm({
      title: 'Approve Suggestion?',
      message: 'This will save the suggested prompt as a NEW active prompt version.',
      yes: 'Approve',
    })
    if (!isSure) return
    await decide(suggestion, true, () => {
      setTypedPrompt(text)
      alert('Approved', 'New prompt version saved and suggestion marked approved.')
    })
  }

  const handleRejectSuggestion = async (suggestion: Suggestion) => {
    const isSure = await confirm({
      title: 'Reject Suggestion?',
      message: 'This will mark the suggestion as rejected.',
      yes: 'Reject',
      destructive: true,
    })
    if (isSure) await decide(suggestion, false, () => alert('Rejected', 'Suggestion marked rejected.'))
  }

  return (
    <>
      {current.isError && (
        <Notice tone="warning" title="The current prompt didn't load">
          <Button title="Try again" variant="plain" size="small" onPress={() => current.refetch()} />
        </Notice>
      )}
      <Field
        label="System Prompt"
        hint="This controls how Tethervow AI talks, helps users, and troubleshoots the app. New versions can roll out gradually."
        placeholder="Enter the AI system prompt..."
        lines={8}
        maxLength={20_000}
        value={prompt}
        onChangeText={setTypedPrompt}
      />
      <Field
        label="Rollout (%)"
        hint="Percent of users who get this new prompt version"
        keyboardType="number-pad"
        value={rollout}
        onChangeText={setTypedRollout}
      />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.m }}>
        <Button
          title="Generate Suggestion"
          variant="tinted"
          icon="sparkles-outline"
          loading={busy === 'generating'}
          disabled={Boolean(busy)}
          onPress={handleGeneratePromptSuggestion}
          style={{ flexGrow: 1 }}
        />
        <Button
          title="Save Version"
          icon="save-outline"
          loading={busy === 'saving'}
          disabled={Boolean(busy)}
          onPress={handleSaveAiPrompt}
          style={{ flexGrow: 1 }}
        />
      </View>

      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        <Text variant="strong" level={3} style={{ flex: 1 }}>
          Prompt Suggestions
        </Text>
        <Button
          title="Refresh"
          variant="plain"
          size="small"
          icon="refresh"
          loading={suggestions.isFetching}
          onPress={() => suggestions.refetch()}
        />
      </View>
      {suggestions.data?.map(suggestion => (
        <SuggestionCard
          key={suggestion.id}
          suggestion={suggestion}
          isWorking={working === suggestion.id}
          onApprove={() => handleApproveSuggestion(suggestion)}
          onReject={() => handleRejectSuggestion(suggestion)}
        />
      ))}
      {suggestions.data?.length === 0 && (
        <Text color="secondary">No pending suggestions yet. Tap “Generate Suggestion” to create one.</Text>
      )}
      {suggestions.isLoadingError && <Text color="secondary">The suggestions didn't load.</Text>}
    </>
  )
}
