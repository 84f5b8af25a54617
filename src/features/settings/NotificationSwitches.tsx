/*
 * Draws one switch for each key in `notificationSwitches`, with the key serving as both
 * translation key and setting name. Values and changes go through `useMemberSettings`; if that
 * reports an error, a retry takes the place of the switches.
 */
import type { User } from '#/state/records'
import { ErrorState } from '#/ui/EmptyState'
import { SwitchRow } from '#/ui/SwitchRow'
import { useLanguage } from '#/ui/theme'
import { notificationSwitches, useMemberSettings } from './memberSettings'
import { Section } from './Section'

/** Of what the member wants to hear. */
export function NotificationSwitches({ me }: { me: User }) {
  const { t } = useLanguage()
  const { notifications, changeNotification, isError, refetch } = useMemberSettings(me.id)
  return (
    <Section icon="notifications-outline" title={t('notifications')}>
      {isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        notificationSwitches.map(key => (
          <SwitchRow
            key={key}
            title={t(key)}
            value={notifications?.[key] ?? true}
            disabled={!notifications}
            onValueChange={value => changeNotification(key, value)}
          />
        ))
      )}
    </Section>
  )
}
