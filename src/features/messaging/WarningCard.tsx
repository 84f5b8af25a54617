/*
 * Shows a single warning as a notice, with title and tone chosen by severity and the text taken
 * from staff templates or a fallback. Dismissing goes through `dismissWarning`, which marks the
 * warning as acknowledged in the cached query that `useWarnings` reads, so the card needs no state
 * of its own.
 */
import { StyleSheet } from 'react-native'
import type { MessageWarning } from '#/state/records'
import { Button } from '#/ui/Button'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'
import { dismissWarning, useWarningTemplates } from './chatData'
import { warningText } from './warningText'

const looks = {
  high: { title: 'High Risk Warning', tone: 'danger' },
  medium: { title: 'Medium Risk Warning', tone: 'warning' },
  low: { title: 'Low Risk Warning', tone: 'primary' },
} as const

/** Stands above a message with words that strain relationships, for both sides, until one dismisses it. */
export function WarningCard({ warning }: { warning: MessageWarning }) {
  // A severity that has no look here is shown as low, since destructuring undefined would throw.
  const { title, tone } = looks[warning.severity] ?? looks.low
  return (
    <Notice title={title} tone={tone} icon="warning-outline">
      <Text variant="small">{warningText(warning, useWarningTemplates())}</Text>
      <Button
        title="Dismiss"
        variant="plain"
        tone={tone}
        size="small"
        onPress={() => dismissWarning(warning)}
        style={styles.dismiss}
      />
    </Notice>
  )
}

const styles = StyleSheet.create({ dismiss: { alignSelf: 'flex-start', marginLeft: -16 } })
