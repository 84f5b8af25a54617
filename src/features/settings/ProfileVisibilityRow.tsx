/*
 * Wraps `ChoiceRow` for the setting of who may see the member's relationship status, leaving icon
 * and title to the caller.
 */
import type { User } from '#/state/records'
import type { IconName } from '#/ui/iconProps'
import { ChoiceRow } from './ChoiceRow'
import { useMemberSettings, visibilities } from './memberSettings'

interface Props {
  me: User
  icon: IconName
  title: string
}

/** Who sees the member's relationship. Two sections offer it. */
export function ProfileVisibilityRow({ me, icon, title }: Props) {
  // Before the settings have loaded `privacy` is missing, the value is undefined, and `ChoiceRow`
  // disables itself. A change sends only the `profileVisibility` field.
  const { privacy, changePrivacy } = useMemberSettings(me.id)
  return (
    <ChoiceRow
      icon={icon}
      title={title}
      question="Profile Visibility"
      message="Choose who can see your relationship status"
      options={visibilities}
      value={privacy?.profileVisibility}
      onChange={profileVisibility => changePrivacy({ profileVisibility })}
    />
  )
}
