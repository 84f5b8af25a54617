/*
 * Mounts the overlays of a member side by side and chooses which dialog tells of a restriction.
 * That choice rests on the store alone: a flag, the restriction's data and the member's id must
 * all be there before a dialog appears.
 */
import { MatchGreeting } from '#/features/dating/MatchGreeting'
import { LegalAcceptanceEnforcer } from '#/features/legal/LegalAcceptanceEnforcer'
import { TwoFactorEntry } from '#/features/session/TwoFactorEntry'
import { useApp } from '#/state/store'
import { BanMessageModal } from './BanMessageModal'
import { ConfirmAddressMessage } from './ConfirmAddressMessage'
import { NotificationToast } from './NotificationToast'
import { OpenedNotification } from './OpenedNotification'
import { StartFailure } from './StartFailure'

/** What stands above every screen of a member. */
export const MemberOverlays = () => (
  <>
    <StartFailure />
    <NotificationToast />
    <OpenedNotification />
    <MatchGreeting />
    <RestrictionMessage />
    <LegalAcceptanceEnforcer />
    <TwoFactorEntry />
  </>
)

function RestrictionMessage() {
  const visible = useApp(state => state.banModalVisible)
  const restriction = useApp(state => state.banModalData)
  const userId = useApp(state => state.currentUser?.id)
  const setVisible = useApp(state => state.setBanModalVisible)
  // The hooks stand above this return because React needs them in the same order on each render.
  if (!visible || !restriction || !userId) return null

  const { reason, restrictionType, ...rest } = restriction
  const close = () => setVisible(false)
  // The address dialog takes just the reason; for other types the remaining fields are spread into
  // the ban dialog.
  if (restrictionType === 'unconfirmed') return <ConfirmAddressMessage text={reason} onClose={close} />
  return (
    <BanMessageModal
      {...rest}
      restrictionType={restrictionType}
      visible
      banReason={reason}
      userId={userId}
      onClose={close}
    />
  )
}
