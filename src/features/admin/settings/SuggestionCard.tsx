/*
 * Shows one suggested prompt, with its rationale if it has one, and leaves the decision to its
 * owner. It keeps no state of its own: while `isWorking` is set, both buttons show as loading,
 * whichever was pressed.
 */
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import type { Suggestion } from './prompts'

interface Props {
  suggestion: Suggestion
  /** It is being decided. */
  isWorking: boolean
  /**
   * Neither callback is given the suggestion, so the owner has to bind it.
   */
  onApprove: () => void
  onReject: () => void
}

export const SuggestionCard = ({ suggestion, isWorking, onApprove, onReject }: Props) => (
  <Card>
    {suggestion.rationale && <Text>{suggestion.rationale}</Text>}
    <Text variant="small" selectable style={{ fontFamily: 'monospace' }}>
      {suggestion.suggested_prompt}
    </Text>
    <View style={{ flexDirection: 'row', gap: space.m }}>
      <Button
        title="Reject"
        variant="tinted"
        tone="danger"
        loading={isWorking}
        onPress={onReject}
        style={{ flex: 1 }}
      />
      <Button title="Approve" tone="success" loading={isWorking} onPress={onApprove} style={{ flex: 1 }} />
    </View>
  </Card>
)
