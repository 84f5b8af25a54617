/*
 * Shows the image whose address arrives in the imageUrl route parameter, which viewProof sets when
 * it opens this route, fitted whole into the space without cropping.
 */
import { useLocalSearchParams } from 'expo-router'
import { Photo } from '#/ui/Photo'
import { ViewerScreen } from '#/ui/ViewerScreen'

/** One proof on the whole screen. */
export function PaymentProofViewerScreen() {
  const { imageUrl } = useLocalSearchParams<{ imageUrl: string }>()
  return (
    <ViewerScreen title="Payment Proof">
      <Photo
        uri={imageUrl}
        label="Payment proof"
        contentFit="contain"
        transition={200}
        style={{ flex: 1, backgroundColor: 'transparent' }}
      />
    </ViewerScreen>
  )
}
