/*
 * Shows what one member is shut out of, with a button on each row to change that. Two separate
 * queries feed it: the restrictions in force, and a date of birth that comes back just for a
 * member under 18 and gets a "Dating" row of its own. The buttons hand over to handlers in
 * members.ts, which ask staff before they send anything, so the panel holds no state itself.
 */
import { View } from 'react-native'
import { nameOfFeature } from '#/features/admin/moderation/features'
import { longDate, shortDate } from '#/lib/dates'
import { ErrorState } from '#/ui/EmptyState'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { handleCorrectBirth, handleRemoveRestriction, useActiveRestrictions, useMinorsBirth } from './members'

interface Props {
  member: string
  /**
   * Goes to handleRemoveRestriction as well as to the close button, and from there to carryOut as
   * its `close`.
   */
  onClose: () => void
}

/** What a member is kept from at present, and the way to lift it. */
export function RestrictionsPanel({ member, onClose }: Props) {
  // `data` is undefined until a first answer arrives, so the `length === 0` test below can't claim
  // "No active restrictions" while loading or after a first load that failed.
  const restrictions = useActiveRestrictions(member)
  // Null for an adult, undefined while loading: neither gives a row. A minor without stored
  // restrictions gets the "Dating" row in place of the empty text.
  const { data: born } = useMinorsBirth(member)
  return (
    <View style={{ gap: space.xs }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
        <Text variant="strong" level={3}>
          Active Restrictions
        </Text>
        <IconButton icon="close" label="Close restrictions" onPress={onClose} />
      </View>
      {restrictions.isError && (
        <ErrorState title="Failed to load user restrictions" onRetry={restrictions.refetch} />
      )}
      {restrictions.isLoading && <Loading rows={1} />}
      {restrictions.data?.length === 0 && !born && <Text color="secondary">No active restrictions</Text>}
      {born && (
        <ListRow
          icon="calendar-outline"
          tone="warning"
          title="Dating"
          subtitle={`Under 18: born on ${longDate(born)}`}
          trailing={
            <IconButton
              icon="create-outline"
              label="Correct date of birth"
              onPress={() => handleCorrectBirth(member, born)}
            />
          }
        />
      )}
      {restrictions.data?.map(({ id, restricted_feature, reason, restricted_at }) => (
        <ListRow
          key={id}
          icon="ban-outline"
          tone="danger"
          title={nameOfFeature(restricted_feature)}
          subtitle={[reason, `Since: ${shortDate(restricted_at)}`].filter(Boolean).join('\n')}
          trailing={
            <IconButton
              icon="trash-outline"
              label={`Remove restriction: ${nameOfFeature(restricted_feature)}`}
              onPress={() => handleRemoveRestriction(id, onClose)}
            />
          }
        />
      ))}
    </View>
  )
}
