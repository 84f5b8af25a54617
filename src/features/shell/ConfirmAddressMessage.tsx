import { useState } from 'react'
import { View } from 'react-native'
import { useAuth } from '#/state/session/useAuth'
import { Button } from '#/ui/Button'
import { DialogCard } from '#/ui/DialogCard'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Overlay } from '#/ui/Overlay'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

const TITLE = 'Confirm Your Email First'

/** For a member whose address isn't confirmed, or no longer since it changed. */
export function ConfirmAddressMessage({ text, onClose }: { text: string; onClose: () => void }) {
  const { tones } = useTheme()
  const { refreshSession } = useAuth()
  const [busy, setBusy] = useState(false)

  // With its flags read again, the session leads to the screen that mails the link and waits for it.
  const confirmNow = async () => {
    setBusy(true)
    await refreshSession()
    onClose()
  }
  return (
    <Overlay label={TITLE} urgent onClose={onClose}>
      <DialogCard>
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
          <Icon name="mail-outline" size={26} color={tones.primary.text} />
          <Text variant="heading" style={{ flex: 1 }}>
            {TITLE}
          </Text>
        </View>
        <Text>{text}</Text>
        <Button title="Confirm Email" loading={busy} onPress={confirmNow} />
        <Button title="Later" variant="tinted" tone="neutral" disabled={busy} onPress={onClose} />
      </DialogCard>
    </Overlay>
  )
}
