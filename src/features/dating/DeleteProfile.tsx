/*
 * Deletes the member's dating profile for good, after a confirmation. A confirmed press awaits the
 * deletion, then empties the deck, tells of the success and goes back. A failure is shown instead
 * and the button can be pressed again.
 */
import { useState } from 'react'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { goBack } from '#/ui/goBack'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { deleteDatingProfile } from './datingProfiles'
import { clearDeck } from './deck'

export function DeleteProfile() {
  const { tones } = useTheme()
  const [isDeleting, setDeleting] = useState(false)

  const remove = async () => {
    const isSure = await confirm({
      title: 'Delete Dating Profile',
      message:
        'Are you sure you want to permanently delete your dating profile? This will remove all your photos, videos, matches, and likes. This action cannot be undone.',
      yes: 'Delete',
      destructive: true,
    })
    if (!isSure) return
    // Set only once the member has agreed, so the button doesn't load while the question is open.
    setDeleting(true)
    try {
      await deleteDatingProfile()
      // Follows the awaited deletion, so a failed one leaves the deck as it was.
      clearDeck()
      alert('Success', 'Your dating profile has been deleted')
      goBack()
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to delete profile'))
      // Only a failure resets this; after a success the screen is being left.
      setDeleting(false)
    }
  }

  return (
    <Card style={{ borderColor: tones.danger.text }}>
      <Text variant="heading" color="on-danger">
        Danger Zone
      </Text>
      <Text variant="small" color="on-danger">
        Permanent actions
      </Text>
      <Button
        title="Delete Dating Profile"
        tone="danger"
        icon="trash-outline"
        loading={isDeleting}
        onPress={remove}
      />
    </Card>
  )
}
