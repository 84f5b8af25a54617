import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { type Media, pickMedia, readBase64 } from '#/lib/media'
import { findPeopleByFace } from '#/state/search/search'

const FAILED = 'Failed to search by face. Please try again.'

/** Whose registered face is on a photo. A photo that was taken away in the meantime gets no answer. */
export function useFaceSearch() {
  const [photo, setPhoto] = useState<Media | null>(null)

  const matches = useQuery({
    queryKey: ['faces', photo?.uri],
    queryFn: async () => {
      if (!photo) return []
      try {
        const image = await readBase64(photo.uri).catch(() => {
          throw new Error(FAILED)
        })
        return await findPeopleByFace(image)
      } catch (error) {
        // Nobody may take it for the answer that this person is in no relationship.
        setPhoto(current => (current === photo ? null : current))
        console.warn('Face search error:', error)
        alert('Error', reasonOf(error, FAILED))
        return []
      }
    },
    enabled: photo !== null,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })

  const handleFaceSearch = async () => {
    try {
      const picked = await pickMedia({
        crop: [1, 1],
        refused: 'Please grant camera roll permissions to search by photo',
      })
      if (picked) setPhoto(picked)
    } catch (error) {
      console.error('Error picking image:', error)
      alert('Error', 'Failed to pick image')
    }
  }
  return { photo, matches, handleFaceSearch, removePhoto: () => setPhoto(null) }
}
