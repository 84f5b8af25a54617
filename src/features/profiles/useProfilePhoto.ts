import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { pickMedia, uploadMedia } from '#/lib/media'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'

/** Lets members change their picture, one at a time. */
export function useProfilePhoto(me: User) {
  const updateUserProfile = useApp(state => state.updateUserProfile)
  const [isUploading, setUploading] = useState(false)

  const uploadProfilePicture = async () => {
    try {
      const photo = await pickMedia({ crop: [1, 1] })
      if (!photo) return
      setUploading(true)
      const path = `profile_${me.id}_${Date.now()}.${photo.extension}`
      const profilePicture = await uploadMedia(photo, { bucket: 'media', path })
      await updateUserProfile({ profilePicture })
      // A refused update only logs; the record tells whether it was stored.
      if (useApp.getState().currentUser?.profilePicture !== profilePicture) throw new Error('Not stored')
      alert('Success', 'Profile picture updated!')
    } catch (error) {
      console.error('Failed to upload profile picture:', (error as Error).message)
      alert('Error', 'Failed to upload profile picture')
    }
    setUploading(false)
  }
  return { isUploading, uploadProfilePicture }
}
