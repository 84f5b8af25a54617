/*
 * Asks staff for the details of one decision about a dating profile and carries it out. The action
 * picks the words, the tone of the button and the fields: a badge to choose, a reason to write or
 * a warning to read. The functions from datingDecisions do the work and are given onClose to close
 * the sheet.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { inTitleCase } from '#/lib/text'
import { Choices } from '#/ui/Choices'
import { Field } from '#/ui/Field'
import { Text } from '#/ui/Text'
import { badgeTypes, deleteProfile, grantBadge, moderateProfile } from './datingDecisions'
import type { StaffProfile } from './datingLists'

export type Action = 'suspend' | 'limit' | 'badge' | 'delete'

/**
 * Typed as a Record, so a new action does not compile until it has its words here.
 */
const words: Record<Action, { title: string; yes: string }> = {
  suspend: { title: 'Suspend Profile', yes: 'Suspend' },
  limit: { title: 'Limit Profile', yes: 'Limit' },
  badge: { title: 'Grant Badge', yes: 'Grant Badge' },
  delete: { title: 'Delete Profile', yes: 'Delete' },
}

interface Props {
  profile: StaffProfile
  action: Action
  onClose: () => void
}

/** What staff say with a decision about a dating profile. */
export function ProfileActionSheet({ profile, action, onClose }: Props) {
  const [reason, setReason] = useState('')
  // Has to be one of badgeTypes, so that the sheet opens with a badge already chosen.
  const [badge, setBadge] = useState('verified')
  const { title, yes } = words[action]

  // The last branch is left with 'suspend' and 'limit', which moderateProfile takes as they are.
  // Closing is handed on instead of done here, because deleteProfile asks once more and returns
  // without closing when the answer is no.
  const decide = async () => {
    if (action === 'badge') await grantBadge(profile, badge, onClose)
    else if (action === 'delete') await deleteProfile(profile, onClose)
    else await moderateProfile(profile, action, { reason, close: onClose })
  }

  return (
    <FormSheet
      title={title}
      button={yes}
      buttonTone={action === 'badge' ? 'primary' : 'danger'}
      onClose={onClose}
      onSave={decide}
    >
      <Text variant="strong">{profile.user?.full_name || 'Unknown'}</Text>
      {action === 'delete' && (
        <Text>Are you sure you want to permanently delete this profile? This action cannot be undone.</Text>
      )}
      {action === 'badge' && (
        <Choices
          label="Badge Type:"
          value={badge}
          onChange={setBadge}
          options={badgeTypes.map(value => ({ value, title: inTitleCase(value) }))}
        />
      )}
      {(action === 'suspend' || action === 'limit') && (
        <Field
          label="Reason (optional):"
          placeholder={`Enter reason for ${action === 'suspend' ? 'suspension' : 'limiting'}...`}
          lines={4}
          maxLength={2000}
          value={reason}
          onChangeText={setReason}
        />
      )}
    </FormSheet>
  )
}
