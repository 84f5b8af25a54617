/*
 * Builds tiny movie and WebM files byte by byte, sends them through `findTraces` and searches the
 * result for known strings. `film` nests boxes and tracks so that place, device and time stand in
 * several spots at once, and `clean` applies the changes to a copy. A cleaned file must keep its
 * pictures where they were, a video that can't be read must be refused, and other files must come
 * back unchanged.
 */
import { readFileSync } from 'node:fs'
import { findTraces } from './videoTraces'

/**
 * Big-endian. `writeUIntBE` takes at most six bytes, so a longer number goes into the last six and
 * the rest stays zero: for a length of 8 the offset is 2.
 */
const uint = (value: number, length = 4) => {
  const bytes = Buffer.alloc(length)
  bytes.writeUIntBE(value, Math.max(0, length - 6), Math.min(length, 6))
  return bytes
}
const zeros = (length: number) => Buffer.alloc(length)
/**
 * Latin-1 gives each character one byte. In UTF-8 the `\xa9` of `\xa9xyz` would take two, and the
 * name would no longer fit its four bytes.
 */
const join = (parts: (Buffer | string)[]) =>
  Buffer.concat(parts.map(part => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part)))

const box = (name: string, ...parts: (Buffer | string)[]) => {
  const content = join(parts)
  return join([uint(content.length + 8), name, content])
}
/**
 * The 1 says that the real length follows the name in eight bytes, so the head takes 16 bytes
 * instead of 8.
 */
const largeBox = (name: string, ...parts: (Buffer | string)[]) => {
  const content = join(parts)
  return join([uint(1), name, uint(content.length + 16, 8), content])
}

const PLACE = '+48.8577+002.2950/'
const PICTURES = 'the pictures'
const filmedAt = uint(0xdadadada)

/** One chunk at the given place, with two samples. */
const track = (content: string, at: number, sizes: [number, number], ...told: Buffer[]) =>
  box(
    'trak',
    box('tkhd', zeros(4), filmedAt, filmedAt, uint(1)),
    ...told,
    box(
      'mdia',
      box('mdhd', uint(0x01000000), zeros(4), filmedAt, zeros(4), filmedAt, uint(600)),
      box('hdlr', zeros(8), content, zeros(12), 'Fone 12 Camera\0'),
      box(
        'minf',
        box(
          'stbl',
          box('stsz', zeros(8), uint(2), ...sizes.map(size => uint(size))),
          box('stsc', zeros(4), uint(1), uint(1), uint(2), uint(1)),
          box('stco', zeros(4), uint(1), uint(at)),
        ),
      ),
    ),
  )

/** As a phone writes it, told in every way that was seen; `media` wraps the pictures and a track of places. */
function film({ isIndexFirst = false, media = box }) {
  const start = box('ftyp', 'qt  ', zeros(4))
  const content = media('mdat', PICTURES, PLACE, PLACE)
  const index = (mediaAt: number) => {
    // Counted back from the end, so that the head may have either length: with `box` the content
    // has 8 + 12 + 36 = 56 bytes and the pictures start at 8, with `largeBox` at 16.
    const picturesAt = mediaAt + content.length - PICTURES.length - 2 * PLACE.length
    return box(
      'moov',
      box('mvhd', zeros(4), filmedAt, filmedAt, uint(600)),
      track('vide', picturesAt, [6, 6], box('meta', `model Fone 12 ${PLACE}`)),
      track('meta', picturesAt + PICTURES.length, [PLACE.length, PLACE.length]),
      box('udta', box('\xa9xyz', PLACE), box('\xa9mod', 'Fone 12'), zeros(4)),
      box('meta', `com.apple.quicktime.location.ISO6709 ${PLACE}`),
    )
  }
  const about = box('uuid', zeros(16), `<x:xmpmeta>${PLACE} Fone 12`)
  // An index in front shifts the pictures by its own length. Its positions take four bytes
  // whatever their value, so `index(0)` already has the final length.
  return isIndexFirst
    ? join([start, index(start.length + index(0).length), content, about, 'Fone 12'])
    : join([start, about, content, index(start.length + about.length)])
}

async function clean(file: Buffer, isVideo = true) {
  // `findTraces` empties the index within the bytes it was handed. `subarray` shares memory, so
  // without this copy `file` itself would change.
  const read = (at: number, length: number) => new Uint8Array(file.subarray(at, at + length))
  const cleaned = Buffer.from(file)
  for (const { at, bytes } of await findTraces({ size: file.length, read }, isVideo)) {
    if (typeof bytes === 'number') cleaned.fill(0, at, at + bytes)
    else cleaned.set(bytes, at)
  }
  return cleaned
}

test.each([
  ['the index last, as phones record', film({})],
  ['the index first, and something appended', film({ isIndexFirst: true })],
  ['a length of 64 bits', film({ media: largeBox })],
])('forgets place, device and time of a video with %s', async (_, file) => {
  const cleaned = await clean(file)
  for (const told of [PLACE, 'Fone', filmedAt]) expect(cleaned.includes(told)).toBe(false)
  expect(cleaned.length).toBe(file.length)
  // The index names samples by their position in the file, so pictures that moved could no longer
  // be found.
  expect(cleaned.indexOf(PICTURES)).toBe(file.indexOf(PICTURES))
  // What was emptied can be read, and nothing is left to do.
  expect(await clean(cleaned)).toEqual(cleaned)
})

test('forgets tags of a recorded WebM whose length nobody knew, behind its pictures', async () => {
  const id = (hex: string) => Buffer.from(hex, 'hex')
  const short = (hex: string, text: string) => join([id(hex), uint(0x80 + text.length, 1), text])
  // Eight bytes of length with all value bits set, which stands for a length that isn't known.
  const unknown = id('01ffffffffffffff')
  const info = join([short('7ba9', 'Fone 12'), short('4489', 'long')])
  // Segment and cluster are both open, so the tags at the end are found only by stepping through
  // the blocks of the cluster one by one.
  const file = join([
    short('1a45dfa3', 'webm'),
    ...[id('18538067'), unknown],
    ...[id('1549a966'), id('01'), uint(info.length, 7), info],
    ...[id('1f43b675'), unknown, short('a3', PICTURES), short('a3', PICTURES)],
    short('1254c367', PLACE),
  ])
  const cleaned = await clean(file)
  for (const told of [PLACE, 'Fone']) expect(cleaned.includes(told)).toBe(false)
  for (const kept of ['long', PICTURES]) expect(cleaned.includes(kept)).toBe(true)
})

test('keeps a recording that was cut off within its pictures, and refuses one whose index is missing or broken', async () => {
  const whole = film({ isIndexFirst: true })
  // Ends after "the", so `mdat` claims more than there is, and the emptied track's samples lie
  // behind the end of the file.
  const cut = whole.subarray(0, whole.indexOf(PICTURES) + 3)
  expect((await clean(cut)).includes('the')).toBe(true)

  // This finds the name, four bytes into the box. The first broken file therefore ends right
  // before the index, the second within it.
  const index = film({}).indexOf('moov')
  for (const broken of [
    film({}).subarray(0, index - 4),
    film({}).subarray(0, index + 200),
    Buffer.from('RIFF'),
  ]) {
    await expect(clean(broken)).rejects.toThrow("This video can't be read. Please choose another.")
  }
})

test('finds videos among documents, and leaves everything else alone', async () => {
  // Without `isVideo` the first bytes decide: the brand `qt  ` counts as a movie, while `heic`
  // below is a picture and keeps even its place.
  expect((await clean(film({}), false)).includes(PLACE)).toBe(false)
  for (const other of [
    Buffer.from('%PDF-1.7 and more'),
    join([box('ftyp', 'heic'), PLACE]),
    Buffer.from(''),
  ]) {
    expect(await clean(other, false)).toEqual(other)
  }
  const sample = readFileSync('scripts/samples/pictures/lanterns.mp4')
  expect((await clean(sample)).length).toBe(sample.length)
})
