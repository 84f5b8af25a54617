/*
 * Takes an OpenAI key and either saves it at once or has the server try it first. The field starts
 * empty and never shows the stored key, of which there is just a mark. Both actions use the
 * trimmed text and share one busy state, so neither button can be pressed while the other's action
 * runs.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { reasonOr } from '#/features/admin/staffAction'
import { askFunction } from '#/lib/askFunction'
import { refreshOpenAIKeyCache } from '#/lib/assistant/replies'
import { alert } from '#/lib/dialogs'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useStoredSettings, useStoreSettings } from './providerSettings'
import { StoredMark } from './StoredMark'

const missing = () => alert('Missing Key', 'Please paste your OpenAI API key first.')

export function OpenAIKey() {
  const { data: stored } = useStoredSettings()
  const store = useStoreSettings()
  const [typed, setTyped] = useState('')
  // Undefined means idle. Either value disables both buttons, but only the matching one spins.
  const [busy, setBusy] = useState<'saving' | 'testing'>()
  const key = typed.trim()
  // Also false while the settings are loading or couldn't be read, which is why the test looks at
  // `stored` itself too.
  const isStored = stored?.openai_api_key?.isStored ?? false

  const handleSaveOpenAIKey = async () => {
    // An empty field isn't taken as a wish to remove the stored key.
    if (!key) return missing()
    setBusy('saving')
    try {
      await store({ openai_api_key: key })
      // Comes after the store, so that a key which couldn't be stored leaves the cache alone.
      await refreshOpenAIKeyCache()
      alert('Saved', 'OpenAI API key saved successfully.')
    } catch (error) {
      alert('Error', reasonOr('Failed to save OpenAI key.')(error))
    }
    setBusy(undefined)
  }

  /** A typed key replaces the working one only once the provider has accepted it. */
  const handleTestOpenAIKey = async () => {
    // While the settings are unread, the backend knows whether there is one.
    if (!key && stored && !isStored) return missing()
    setBusy('testing')
    try {
      // The answer itself is ignored: what counts is that the call succeeds, so the question and
      // the limit are kept tiny.
      const question = { messages: [{ role: 'user', content: 'Say: OK' }], temperature: 0, max_tokens: 10 }
      // With a typed key the server is asked to try that one. With none the request carries no key
      // at all, and the server has to find its own.
      await askFunction('openai-chat', key ? { ...question, key } : question, 'OpenAI test failed')
      if (key) await store({ openai_api_key: key })
      alert('Success', 'OpenAI key is valid and working (server-side).')
    } catch (error) {
      alert('Test Failed', reasonOr('OpenAI key test failed.')(error))
    }
    setBusy(undefined)
  }

  return (
    <>
      <Text variant="small" color="secondary">
        Used by Tethervow AI in messages (chat, image generation, documents). The key is stored on the backend
        and read only by its server functions.
      </Text>
      <Field
        label="OpenAI API Key"
        icon="key-outline"
        placeholder="sk-..."
        secureTextEntry
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        value={typed}
        onChangeText={setTyped}
      />
      <StoredMark isStored={isStored} />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.m }}>
        <Button
          title="Test (Server)"
          variant="tinted"
          icon="flash-outline"
          loading={busy === 'testing'}
          disabled={Boolean(busy)}
          onPress={handleTestOpenAIKey}
          style={{ flexGrow: 1 }}
        />
        <Button
          title="Save Key"
          icon="save-outline"
          loading={busy === 'saving'}
          disabled={Boolean(busy)}
          onPress={handleSaveOpenAIKey}
          style={{ flexGrow: 1 }}
        />
      </View>
    </>
  )
}
