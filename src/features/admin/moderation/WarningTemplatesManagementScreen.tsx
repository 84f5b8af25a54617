/*
 * Shows every warning template that was read as a card with its texts, and opens the edit sheet
 * for the one whose pencil is pressed. Templates holds the query and the template being edited;
 * TemplateCard only displays and reports the press. Loading, a failed first load and an empty list
 * each have their own display.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { readWarningTemplates, type WarningTemplate } from '#/state/moderation/moderation'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { WarningTemplateSheet } from './WarningTemplateSheet'
import { riskLabel, riskLook } from './warningTemplates'

const TITLE = 'Warning Templates'

/** Where staff word the warnings in chats. */
export const WarningTemplatesManagementScreen = () => (
  <StaffGate title={TITLE} atLeast="moderator">
    <Templates />
  </StaffGate>
)

/**
 * A component of its own so that the query runs only when StaffGate renders it.
 */
function Templates() {
  // Stale at once, so opening the screen again fetches the templates anew while any cached ones
  // are shown.
  const templates = useQuery({
    queryKey: ['staff', 'warning_templates'],
    queryFn: readWarningTemplates,
    staleTime: 0,
  })
  // The template as it was when the pencil was pressed; null keeps the sheet unmounted. Mounting
  // it anew for each edit matters, because the sheet copies the texts only on mount.
  const [edited, setEdited] = useState<WarningTemplate | null>(null)
  // The introduction is a string inside braces because JSX would otherwise read {trigger_words} as
  // an expression. The empty state compares the length with 0, so that undefined, before any data
  // is there, does not pass for an empty list.
  return (
    <Screen title={TITLE}>
      <View style={{ gap: space.xs }}>
        <Text variant="heading">Infidelity Warning Templates</Text>
        <Text color="secondary">
          {
            'Customize warning messages for different severity levels. Use {trigger_words} and {severity} as variables.'
          }
        </Text>
      </View>
      {templates.isLoadingError && <ErrorState onRetry={templates.refetch} />}
      {templates.isLoading && <Loading rows={3} />}
      {templates.data?.length === 0 && (
        <EmptyState icon="document-text-outline" title="No warning templates found" />
      )}
      {templates.data?.map(template => (
        <TemplateCard key={template.id} template={template} onEdit={() => setEdited(template)} />
      ))}
      {edited && <WarningTemplateSheet template={edited} onClose={() => setEdited(null)} />}
    </Screen>
  )
}

function TemplateCard({ template, onEdit }: { template: WarningTemplate; onEdit: () => void }) {
  const label = riskLabel(template.severity)
  // Pairs of label and text in the order shown. The label serves as the React key and must
  // therefore be unique. A text that is null is left out together with its label.
  const texts = [
    ['Notification Title:', template.titleTemplate],
    ['Notification Message:', template.messageTemplate],
    ['In-Chat Warning:', template.inChatWarningTemplate],
    ['Description:', template.description],
  ]
  return (
    <Card>
      <ListRow
        {...riskLook(template.severity)}
        title={label}
        subtitle={
          <Badge
            title={template.active ? 'Active' : 'Inactive'}
            tone={template.active ? 'success' : 'neutral'}
          />
        }
        trailing={<IconButton icon="pencil" label={`Edit ${label} Template`} onPress={onEdit} />}
      />
      {texts.map(
        ([title, text]) =>
          text && (
            <View key={title}>
              <Text variant="label" color="secondary">
                {title}
              </Text>
              <Text>{text}</Text>
            </View>
          ),
      )}
    </Card>
  )
}
