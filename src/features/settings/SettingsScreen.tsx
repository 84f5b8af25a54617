/*
 * Lays out the settings page from its sections. It reads the current user and relationship from
 * the store and passes them down, so the sections needn't handle a missing user. Which sections
 * appear depends on the relationship: some need one to exist, and ending it needs a verified one.
 */
import { confirmLogout } from '#/state/session/confirmLogout'
import { useApp } from '#/state/store'
import { Card } from '#/ui/Card'
import { ListRow } from '#/ui/ListRow'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { useLanguage } from '#/ui/theme'
import { BasicInformation } from './BasicInformation'
import { DeleteAccount } from './DeleteAccount'
import { EndRelationship } from './EndRelationship'
import { LegalDocuments } from './LegalDocuments'
import { NotificationSwitches } from './NotificationSwitches'
import { Preferences } from './Preferences'
import { PresenceSettings } from './PresenceSettings'
import { RelationshipSettings } from './RelationshipSettings'
import { SecuritySettings } from './SecuritySettings'
import { VerificationSettings } from './VerificationSettings'

/** Everything that members can set about their account. */
export function SettingsScreen() {
  const { t } = useLanguage()
  const me = useApp(state => state.currentUser)
  // The getter is called inside the selector, so its result is worked out from the store again
  // when the selector runs, and the page follows changes to the relationship.
  const relationship = useApp(state => state.getCurrentUserRelationship())
  // The sections below require a `User`, so placeholder rows stand in until there is one. The
  // hooks stay above this return because React needs them called in the same order on each render.
  if (!me) {
    return (
      <Screen title={t('settings')}>
        <Loading rows={7} />
      </Screen>
    )
  }
  // A pending relationship gets `RelationshipSettings` but not `EndRelationship`; a verified one
  // gets both; without one, neither is shown. `VerificationSettings` is drawn in each case and has
  // to accept a missing relationship.
  return (
    <Screen title={t('settings')}>
      <BasicInformation me={me} />
      <VerificationSettings me={me} relationship={relationship} />
      <PresenceSettings me={me} />
      {relationship && <RelationshipSettings me={me} relationship={relationship} />}
      <SecuritySettings me={me} />
      <NotificationSwitches me={me} />
      <Preferences me={me} />
      <LegalDocuments />
      <Card>
        <ListRow icon="log-out-outline" title="Log Out" trailing={false} onPress={confirmLogout} />
      </Card>
      <DeleteAccount />
      {relationship?.status === 'verified' && <EndRelationship relationship={relationship} />}
      <Notice icon="shield-checkmark-outline">
        Your privacy settings control who can see your profile and relationship status. Keep your account
        secure by enabling two-factor authentication.
      </Notice>
    </Screen>
  )
}
