/*
 * Lists the escalation rules and lets admins create, edit and delete them. Two screens share one
 * component and differ only in the edition they pass. That edition maps the loaded rules, decides
 * whether the strategy badge may show, and is handed on to the editing sheet. Creating and editing
 * go through a single editor state, while deleting is confirmed first and ends by reloading the
 * staff lists.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { EscalationRuleSheet } from './EscalationRuleSheet'
import {
  deleteRule,
  type Edition,
  type EscalationRule,
  fullEdition,
  plainEdition,
  useEscalationRules,
} from './escalationRules'

const TITLE = 'Escalation Rules'

/** Where admins say when a live session is handed to another professional. */
export const AdminEscalationRulesScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Rules edition={fullEdition} />
  </StaffGate>
)

/** The same rules as they are stored, without what older ones called their columns. */
export const PlainEscalationRulesScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Rules edition={plainEdition} />
  </StaffGate>
)

function Rules({ edition }: { edition: Edition }) {
  const rules = useEscalationRules()
  // Null means closed, an empty object means a new rule, and an object with a rule means that rule
  // is being edited. The rule is kept as it was when Edit was pressed, so a reload of the list
  // does not swap it under an open sheet.
  const [editor, setEditor] = useState<{ rule?: EscalationRule } | null>(null)
  const create = () => setEditor({})
  // The spread keeps the other fields of the query and replaces only its data. Before the first
  // load data stays undefined instead of turning into an empty array, so "not loaded" and "no
  // rules" remain distinct.
  return (
    <StaffList
      title={TITLE}
      query={{ ...rules, data: rules.data?.map(edition.mapRule) }}
      onFailure={error => {
        console.warn('Error loading escalation rules:', error)
        alert('Error', 'Failed to load escalation rules')
      }}
      header={
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
          <Text color="secondary" style={{ flex: 1 }}>
            Configure escalation rules for professional sessions
          </Text>
          <Button title="New Rule" icon="add" size="small" onPress={create} />
        </View>
      }
      empty={
        <EmptyState
          icon="time-outline"
          title="No Escalation Rules"
          text="Create escalation rules to configure how professional sessions are escalated."
          action={<Button title="Create First Rule" onPress={create} />}
        />
      }
      renderItem={rule => <RuleCard rule={rule} edition={edition} onEdit={() => setEditor({ rule })} />}
    >
      {editor && <EscalationRuleSheet rule={editor.rule} edition={edition} onClose={() => setEditor(null)} />}
    </StaffList>
  )
}

async function handleDelete({ id, name }: EscalationRule) {
  const isSure = await confirm({
    title: 'Delete Rule',
    message: `Are you sure you want to delete "${name}"?`,
    yes: 'Delete',
    destructive: true,
  })
  // Declining stops here, before anything is sent or reloaded.
  if (!isSure) return
  try {
    await deleteRule(id)
  } catch (error) {
    console.warn('Error deleting rule:', error)
    alert('Error', 'Failed to delete escalation rule')
  }
  // Placed after the catch so that it runs after a failed deletion too. The list then shows what
  // is really stored, for example when someone else had already removed the rule.
  await reloadStaffLists()
}

interface CardProps {
  rule: EscalationRule
  edition: Edition
  onEdit: () => void
}

/**
 * The timeout line needs the "timeout" trigger and a value; comparing with null rather than
 * testing for truth lets 0 appear as "0 seconds". The strategy badge needs both the edition's
 * consent and a strategy on the rule.
 */
const RuleCard = ({ rule, edition, onEdit }: CardProps) => (
  <Card>
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      <Text variant="heading" style={{ flex: 1 }}>
        {rule.name}
      </Text>
      <Button
        title="Edit"
        accessibilityLabel={`Edit: ${rule.name}`}
        size="small"
        variant="tinted"
        onPress={onEdit}
      />
      <IconButton icon="trash-outline" label={`Delete: ${rule.name}`} onPress={() => handleDelete(rule)} />
    </View>
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
      {rule.isActive ? <Badge title="Enabled" tone="success" /> : <Badge title="Disabled" />}
      <Badge title={rule.triggerType ?? ''} tone="primary" />
      {edition.showsStrategy && rule.escalationStrategy && (
        <Badge title={rule.escalationStrategy} tone="warning" />
      )}
    </View>
    {rule.description !== '' && <Text color="secondary">{rule.description}</Text>}
    <Facts>
      {rule.triggerType === 'timeout' && rule.timeoutSeconds !== null && (
        <Fact inline label="Timeout:" value={`${rule.timeoutSeconds} seconds`} />
      )}
      <Fact inline label="Max Attempts:" value={String(rule.maxEscalationAttempts)} />
      <Fact inline label="Priority:" value={String(rule.priority)} />
    </Facts>
    {rule.roleId && <Text variant="small">Role-Specific Rule</Text>}
    {rule.requireUserConfirmation && <Text variant="small">Requires User Confirmation</Text>}
  </Card>
)
