/*
 * Offers a visitor the choice to log in, sign up or carry on without either. The parent owns
 * `visible`: each button calls `onClose`, and the prompt goes away only when the parent then
 * passes false. The first two buttons also open the auth screen in the matching mode.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { Button } from './Button'
import { DialogCard } from './DialogCard'
import { space } from './metrics'
import { Overlay } from './Overlay'
import { Text } from './Text'

interface Props {
  visible: boolean
  onClose: () => void
  message?: string
}

/** What a visitor meets who tries to do something that takes an account. */
export function LoginPromptModal({
  visible,
  onClose,
  message = 'Log in or sign up to like, comment, and share.',
}: Props) {
  if (!visible) return null

  const handleLogin = (mode: 'signin' | 'signup') => {
    // Closing comes before the navigation, so the prompt isn't left open over the auth screen or
    // found again on coming back.
    onClose()
    router.push(`/auth?mode=${mode}`)
  }

  return (
    <Overlay label="Log in or sign up" onClose={onClose}>
      <DialogCard>
        <Text variant="heading" align="center">
          Log in or sign up
        </Text>
        <Text color="secondary" align="center">
          {message}
        </Text>
        <View style={{ gap: space.s }}>
          <Button title="Log in" onPress={() => handleLogin('signin')} />
          <Button title="Sign up" variant="tinted" onPress={() => handleLogin('signup')} />
          <Button title="Not now" variant="plain" tone="neutral" onPress={onClose} />
        </View>
      </DialogCard>
    </Overlay>
  )
}
