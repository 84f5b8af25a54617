interface PhotoRecord {
  id?: string
  photo_url?: string
  photoUrl?: string
}

/** The photos in an address, which somebody may have cut off or written by hand. */
export function photosIn(text = '') {
  try {
    const records: unknown = JSON.parse(text)
    if (!Array.isArray(records)) return []
    return (records as (PhotoRecord | null)[]).flatMap((record, place) => {
      const uri = record?.photo_url ?? record?.photoUrl
      return typeof uri === 'string' ? [{ key: String(record?.id ?? place), uri }] : []
    })
  } catch {
    return []
  }
}
