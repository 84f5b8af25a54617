import type { Provider } from './providers.ts'

export interface KnownFace {
  relationship_id: string
  face_photo_url: string
  face_service_id: string | null
}

interface Score {
  relationship_id: string
  similarity: number
}

/** For providers that compare one by one. */
const AT_ONCE = 10
const TIME_LIMIT_MS = 60_000

/** How alike the face is to each of the known ones: in one call where the provider can do that. */
export async function scores(
  provider: Provider,
  face: string,
  known: KnownFace[],
  readPhoto: (address: string) => Promise<string>,
): Promise<Score[]> {
  const described = known.flatMap(({ face_service_id, ...rest }) =>
    face_service_id ? [{ ...rest, name: face_service_id }] : [],
  )
  const all = await provider.compareAll?.(
    face,
    described.map(({ name }) => name),
  )
  if (all) return described.map(({ relationship_id }, i) => ({ relationship_id, similarity: all[i] ?? 0 }))

  const end = Date.now() + TIME_LIMIT_MS
  const done: Score[] = []
  while (done.length < described.length && Date.now() < end) {
    const next = described.slice(done.length, done.length + AT_ONCE)
    done.push(
      ...(await Promise.all(
        next.map(async ({ relationship_id, name, face_photo_url }) => ({
          relationship_id,
          similarity: await likeness(provider, face, name, () => readPhoto(face_photo_url)),
        })),
      )),
    )
  }
  if (done.length < described.length) {
    console.error(`Only ${done.length} of ${described.length} faces could be compared in time`)
  }
  return done
}

/** From 0 to 1; 0 also when the provider can't tell. */
export async function likeness(
  provider: Provider,
  face: string,
  known: string,
  photo: () => Promise<string>,
) {
  try {
    return (await provider.compare?.(face, known, photo)) ?? 0
  } catch (error) {
    console.error('Face comparison:', (error as Error).message)
    return 0
  }
}
