import { useLocalSearchParams } from 'expo-router'
import { View } from 'react-native'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { useInsets } from '#/ui/useInsets'
import { useScreenTitle } from '#/ui/useScreenTitle'

/** One proof on the whole screen. */
export function PaymentProofViewerScreen() {
  const { imageUrl } = useLocalSearchParams<{ imageUrl: string }>()
  const insets = useInsets()
  useScreenTitle('Payment Proof')
  return (
    <View role="main" style={{ flex: 1, backgroundColor: '#000000' }}>
      <Photo
        uri={imageUrl}
        label="Payment proof"
        contentFit="contain"
        transition={200}
        style={{ flex: 1, backgroundColor: 'transparent' }}
      />
      <IconButton
        icon="close"
        label="Close"
        color="#FFFFFF"
        onPress={goBack}
        style={{
          position: 'absolute',
          top: insets.top + space.m,
          right: space.m,
          backgroundColor: '#000000A6',
        }}
      />
    </View>
  )
}
