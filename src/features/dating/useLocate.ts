import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import type { Place } from '#/lib/places/currentPlace'

/** For a button that fills in where the member is. Answers null when they refuse or nobody knows. */
export function useLocate(refusal: { title: string; message: string }) {
  const [isLocating, setLocating] = useState(false)

  const locate = async (): Promise<Place | null> => {
    setLocating(true)
    try {
      // It brings a long list of cities, which few need.
      const { currentPlace } = await import('#/lib/places/currentPlace')
      const place = await currentPlace()
      if (!place) alert(refusal.title, refusal.message)
      return place
    } catch (error) {
      console.warn('The position is not known:', (error as Error).message)
      alert('Error', 'Failed to get location')
      return null
    } finally {
      setLocating(false)
    }
  }

  return { isLocating, locate }
}
