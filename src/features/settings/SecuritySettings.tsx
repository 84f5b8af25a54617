/*
 * Gathers the settings for access and visibility: some rows lead to screens of their own, while
 * password, profile visibility and search visibility are changed in place. The subtitles sum up
 * data from the store and from separate queries, so each fills in on its own as its data arrives.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { ListRow } from '#/ui/ListRow'
import { SwitchRow } from '#/ui/SwitchRow'
import { useMemberSettings } from './memberSettings'
import { PasswordSheet } from './PasswordSheet'
import { ProfileVisibilityRow } from './ProfileVisibilityRow'
import { Section } from './Section'
import { useTwoFactor } from './twoFactor'
import { useSignIns } from './useSignIns'

/** Who gets into the account, and who finds it. */
export function SecuritySettings({ me }: { me: User }) {
  // Selects the number and not the list, as the row needs nothing else.
  const blocked = useApp(state => state.blockedUserIds.length)
  // Undefined until loaded, which leaves the subtitle out. An empty list is truthy and would read
  // "0 device(s)".
  const signIns = useSignIns(me.id).data
  // Without data the subtitle is left out, so the row doesn't say "Disabled" before the answer is
  // known.
  const twoFactor = useTwoFactor(me.id).data
  // Until `privacy` is there, the search switch shows as on and is disabled. Once loaded, a stored
  // `false` is kept, and a change sends only `searchVisibility`.
  const { privacy, changePrivacy } = useMemberSettings(me.id)
  // `PasswordSheet` is mounted only while this is true. Keeping it mounted and merely hidden would
  // preserve the typed passwords, as they live in its state.
  const [isChanging, setChanging] = useState(false)
  return (
    <Section icon="lock-closed-outline" title="Privacy & Security">
      <ListRow icon="key-outline" title="Change Password" onPress={() => setChanging(true)} />
      <ListRow
        icon="shield-outline"
        title="Two-Factor Authentication"
        subtitle={twoFactor && (twoFactor.enabled ? 'Enabled' : 'Disabled')}
        onPress={() => router.push('/settings/2fa')}
      />
      <ListRow
        icon="phone-portrait-outline"
        title="Active Sessions"
        subtitle={signIns && `${signIns.length} device(s)`}
        onPress={() => router.push('/settings/sessions')}
      />
      <ListRow
        icon="ban-outline"
        title="Blocked Users"
        subtitle={`${blocked} blocked`}
        onPress={() => router.push('/settings/blocked-users')}
      />
      <ProfileVisibilityRow me={me} icon="eye-outline" title="Profile Visibility" />
      <SwitchRow
        icon="search-outline"
        title="Search Visibility"
        value={privacy?.searchVisibility ?? true}
        disabled={!privacy}
        onValueChange={searchVisibility => changePrivacy({ searchVisibility })}
      />
      {isChanging && <PasswordSheet onClose={() => setChanging(false)} />}
    </Section>
  )
}
