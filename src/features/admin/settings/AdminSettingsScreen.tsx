import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { alert } from '#/lib/dialogs'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { SearchField } from '#/ui/SearchField'
import { Text } from '#/ui/Text'
import { AssistantPrompts } from './AssistantPrompts'
import { ConfigurationFields } from './ConfigurationFields'
import { isSame, standardConfiguration } from './configuration'
import { MessagingProviders } from './MessagingProviders'
import { OpenAIKey } from './OpenAIKey'
import { PushNotice } from './PushNotice'
import { type SectionKey, sections, shouldShowSection } from './sections'

const TITLE = 'App Settings'

/** Where super admins set up the assistant and the accounts with outside services. */
export const AdminSettingsScreen = () => (
  <StaffGate title={TITLE} text="Only Super Admins can change settings" atLeast="super_admin">
    <Settings />
  </StaffGate>
)

function Settings() {
  const [search, setSearch] = useState('')
  const [configuration, setConfiguration] = useState(standardConfiguration)
  const [saved, setSaved] = useState(standardConfiguration)
  const isSaved = isSame(configuration, saved)

  const handleSaveSettings = () => {
    setSaved(configuration)
    alert('Saved', 'App configuration saved (local).')
  }

  const contents: Partial<Record<SectionKey, ReactNode>> = {
    openai: <OpenAIKey />,
    messaging: <MessagingProviders />,
    'tethervow ai': <AssistantPrompts />,
  }
  return (
    <Screen
      title={TITLE}
      footer={
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
          <View style={{ flex: 1 }}>
            <Text variant="strong">App configuration</Text>
            <Text variant="small" color="secondary">
              {isSaved ? 'All changes saved' : 'Unsaved changes'}
            </Text>
          </View>
          <Button title="Save" disabled={isSaved} onPress={handleSaveSettings} />
        </View>
      }
    >
      <View>
        <Text variant="title" level={2}>
          Application Settings
        </Text>
        <Text color="secondary">Configure app behavior</Text>
      </View>
      <PushNotice />
      <SearchField
        label="Search settings"
        placeholder="Search settings…"
        value={search}
        onChange={setSearch}
      />
      {sections.map(({ title, key, keywords }) => (
        // Hidden, not removed: what was typed in it stays.
        <View key={key} style={!shouldShowSection(search, key, keywords) && { display: 'none' }}>
          <Card title={title}>
            {contents[key] ?? (
              <ConfigurationFields
                section={key}
                configuration={configuration}
                onChange={change => setConfiguration({ ...configuration, ...change })}
              />
            )}
          </Card>
        </View>
      ))}
    </Screen>
  )
}
