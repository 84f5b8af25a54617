import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { type Media, pickMedia, readBase64 } from '#/lib/media'
import { useApp } from '#/state/store'

/** Whose registered face is on a photo. A photo that was taken away in the meantime gets no answer. */
export function useFaceSearch() {
  const searchByFace = useApp(state => state.searchByFace)
  const [photo, setPhoto] = useState<Media | null>(null)

  const matches = useQuery({
    queryKey: ['faces', photo?.uri],
    queryFn: async () => {
      try {
        return photo ? await searchByFace(await readBase64(photo.uri)) : []
      } catch (error) {
        console.error('Face search error:', error)
        alert('Error', 'Failed to search by face. Please try again.')
        throw error
      }
    },
    enabled: photo !== null,
    retry: false,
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
