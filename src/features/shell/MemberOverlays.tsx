import { LegalAcceptanceEnforcer } from '#/features/legal/LegalAcceptanceEnforcer'
import { useApp } from '#/state/store'
import { BanMessageModal } from './BanMessageModal'
import { NotificationToast } from './NotificationToast'

/** What stands above every screen of a member. */
export const MemberOverlays = () => (
  <>
    <NotificationToast />
    <RestrictionMessage />
    <LegalAcceptanceEnforcer />
  </>
)

function RestrictionMessage() {
  const visible = useApp(state => state.banModalVisible)
  const restriction = useApp(state => state.banModalData)
  const userId = useApp(state => state.currentUser?.id)
  const setVisible = useApp(state => state.setBanModalVisible)
  if (!visible || !restriction || !userId) return null

  const { reason, ...rest } = restriction
  return (
    <BanMessageModal {...rest} visible banReason={reason} userId={userId} onClose={() => setVisible(false)} />
  )
}
