import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { pickMedia, uploadMedia } from '#/lib/media'
import { alertFailure } from '#/state/alertFailure'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'

/** Where the file goes, and how the outcome is told. */
export interface PhotoPlace {
  bucket: 'media' | 'avatars'
  /** Before the time and the file's ending. */
  name: (memberId: string) => string
  updated: string
  failed: string
}

/** Lets members change their picture, one at a time. */
export function useProfilePhoto(me: User, { bucket, name, updated, failed }: PhotoPlace) {
  const updateUserProfile = useApp(state => state.updateUserProfile)
  const [isUploading, setUploading] = useState(false)

  const uploadProfilePicture = async () => {
    try {
      const photo = await pickMedia({ crop: [1, 1] })
      if (!photo) return
      setUploading(true)
      const path = `${name(me.id)}${Date.now()}.${photo.extension}`
      const profilePicture = await uploadMedia(photo, { bucket, path })
      await updateUserProfile({ profilePicture })
      // A refused update only logs; the record tells whether it was stored.
      if (useApp.getState().currentUser?.profilePicture !== profilePicture) throw new Error(failed)
      alert('Success', updated)
    } catch (error) {
      console.error(`${failed}:`, (error as Error).message)
      await alertFailure(reasonOf(error, failed))
    }
    setUploading(false)
  }
  return { isUploading, uploadProfilePicture }
}
