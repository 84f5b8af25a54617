/*
 * Takes a photo of the couple and hands it in with the relationship's id from the route. The photo
 * held in state drives the screen: without one there is a field to take it, with one there are a
 * preview, a retake button and the submit button. Handing it in leads back to the previous screen
 * once the success message is confirmed.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { type Media, takeMedia } from '#/lib/media'
import { alertFailure } from '#/state/alertFailure'
import { Button } from '#/ui/Button'
import { goBack } from '#/ui/goBack'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Photo } from '#/ui/Photo'
import { PhotoField } from '#/ui/PhotoField'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { certifyCouple } from './coupleCertificate'

const guidelines = [
  'Both partners should be clearly visible',
  'Faces should be unobstructed',
  'Good lighting is important',
  'Make it genuine and natural',
]

/** A photo of the two together gets them their certificate. */
export function CoupleSelfieVerificationScreen() {
  const { relationshipId = '' } = useLocalSearchParams<{ relationshipId: string }>()
  const [photo, setPhoto] = useState<Media>()
  const [isSubmitting, setSubmitting] = useState(false)

  const pickImage = async () => {
    try {
      // The crop has the same 4 to 3 shape as the preview below and the photo on the certificate,
      // so both can show the picture uncut.
      const taken = await takeMedia({ crop: [4, 3], front: true })
      // Coming back without a picture keeps the earlier one, which matters when retaking.
      if (taken) setPhoto(taken)
    } catch (error) {
      console.error('Failed to take the photo:', error)
    }
  }

  // Gets the photo as an argument because the state may be undefined; the button that calls this
  // is rendered only when there is one. After a failure the photo stays, so it can be handed in
  // again without a retake.
  const handleSubmitVerification = async (couplePhoto: Media) => {
    setSubmitting(true)
    try {
      await certifyCouple(relationshipId, couplePhoto)
      alert('Success', 'Your couple verification has been submitted! Certificate will be available soon.', [
        { text: 'OK', onPress: goBack },
      ])
    } catch (error) {
      console.error('Failed to submit verification:', error)
      // Awaited, so the submit button keeps loading and retaking stays disabled until this
      // settles.
      await alertFailure(reasonOf(error, 'Failed to submit verification. Please try again.'))
    } finally {
      setSubmitting(false)
    }
  }

  return (
    <Screen title="Couple Verification" backIcon="close">
      <View style={{ gap: space.s, paddingVertical: space.s }}>
        <Text variant="title" level={2} align="center">
          Couple Selfie Verification
        </Text>
        <Text color="secondary" align="center">
          Take a selfie together with your partner to get a verified couple badge
        </Text>
      </View>
      {photo ? (
        <View style={{ gap: space.s }}>
          <Photo
            uri={photo.uri}
            label="The two of you"
            style={{ width: '100%', aspectRatio: 4 / 3, borderRadius: radius.xl }}
          />
          <Button
            title="Retake Photo"
            icon="camera-outline"
            variant="plain"
            disabled={isSubmitting}
            onPress={pickImage}
          />
        </View>
      ) : (
        <PhotoField title="Take Couple Selfie" uri={null} onPick={pickImage} />
      )}
      <Notice title="Guidelines" icon="bulb-outline">
        <View>
          {guidelines.map(line => (
            <Text key={line} variant="small">{`• ${line}`}</Text>
          ))}
        </View>
      </Notice>
      {photo && (
        <Button
          title="Submit for Verification"
          loading={isSubmitting}
          onPress={() => handleSubmitVerification(photo)}
        />
      )}
    </Screen>
  )
}
