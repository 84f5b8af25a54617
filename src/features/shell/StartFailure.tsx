import { StyleSheet, View } from 'react-native'
import { useStartFailure } from '#/state/startFailure'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { useTheme } from '#/ui/theme'

/** In place of every screen while the backend can't be reached at the start. It is tried again by itself, too. */
export function StartFailure() {
  const { tones } = useTheme()
  const retry = useStartFailure(state => state.retry)
  const isTrying = useApp(state => state.isLoading)
  if (!retry) return null
  return (
    <View role="alert" style={[StyleSheet.absoluteFill, { backgroundColor: tones.page }]}>
      <EmptyState
        icon="cloud-offline-outline"
        tone="neutral"
        title="Tethervow can't be reached"
        text="Please check your connection. We keep trying."
        action={
          <Button title="Try again" variant="tinted" icon="refresh" loading={isTrying} onPress={retry} />
        }
      />
    </View>
  )
}
