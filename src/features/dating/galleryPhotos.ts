interface PhotoRecord {
  photo_url?: string
  photoUrl?: string
}

/** The photos in an address, each once, which somebody may have cut off or written by hand. */
export function photosIn(text = '') {
  try {
    const records: unknown = JSON.parse(text)
    if (!Array.isArray(records)) return []
    const photos = (records as (PhotoRecord | null)[]).flatMap(record => {
      const uri = record?.photo_url ?? record?.photoUrl
      return typeof uri === 'string' ? [uri] : []
    })
    return [...new Set(photos)]
  } catch {
    return []
  }
}
