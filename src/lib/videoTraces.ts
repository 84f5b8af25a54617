/**
 * Videos tell where and when they were filmed, and with which device, in parts that no player needs. Here these parts
 * are found, so that they can be emptied where they lie: nothing moves, and nothing is encoded anew. Only heads and
 * indexes are read, however large the video is.
 */

/** What goes into a file at one place: these bytes, or so many zeros. */
export interface Change {
  at: number
  bytes: Uint8Array<ArrayBuffer> | number
}

export interface Source {
  size: number
  read: (at: number, length: number) => Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>
}

/** Said where it can't be known what a video tells. Players can't show such a file either. */
const UNREADABLE = "This video can't be read. Please choose another."

/**
 * The changes that leave only pictures and sound, in order and apart from one another. Throws for a video that can't be read; other files need no change,
 * and whether a file is a video shows in its first bytes unless `isVideo` says so.
 */
export async function findTraces(source: Source, isVideo: boolean): Promise<Change[]> {
  const first = await source.read(0, Math.min(source.size, 12))
  const isMatroska = first.length >= 4 && number(first, 0, 4) === 0x1a45dfa3
  const [kind, brand] = first.length === 12 ? [name(first, 4), name(first, 8)] : []
  const isMovie = kind === 'ftyp' ? isVideo || !OTHER_BRANDS.test(brand ?? '') : MOVIE_STARTS.has(kind ?? '')
  if (!isMatroska && !isMovie) {
    if (isVideo) throw new Error(UNREADABLE)
    return []
  }
  try {
    return inOrder(await (isMatroska ? tracesInMatroska(source) : tracesInMovie(source)), source.size)
  } catch (error) {
    console.warn('Video not read:', error)
    throw new Error(UNREADABLE)
  }
}

function inOrder(changes: Change[], size: number) {
  const ordered: Change[] = []
  let end = 0
  for (const { at, bytes } of changes.sort((one, other) => one.at - other.at)) {
    if (typeof bytes === 'number') {
      const start = Math.max(at, end)
      const length = Math.min(at + bytes, size) - start
      if (length <= 0) continue
      ordered.push({ at: start, bytes: length })
      end = start + length
    } else {
      if (at < end) throw new RangeError('Parts of the file overlap.')
      ordered.push({ at, bytes })
      end = at + bytes.length
    }
  }
  return ordered
}

function number(bytes: Uint8Array, at: number, length: number) {
  if (at < 0 || at + length > bytes.length) throw new RangeError('The file ends too early.')
  let value = 0
  for (let index = at; index < at + length; index++) value = value * 256 + (bytes[index] ?? 0)
  return value
}

const toBytes = (value: number, length: number) =>
  Array.from({ length }, (_, index) => Math.floor(value / 256 ** (length - 1 - index)) % 256)

// MP4, MOV and 3GP are boxes in boxes, each with its length and a name of four letters

const name = (bytes: Uint8Array, at: number) => String.fromCharCode(...bytes.subarray(at, at + 4))

/** Pictures and songs that come in boxes too. */
const OTHER_BRANDS = /^(hei|hev|mif|msf|avi|crx|M4[AB])/
const MOVIE_STARTS = new Set(['moov', 'mdat', 'wide', 'free', 'skip', 'pnot'])

/** What players need. All else is emptied, whichever maker thought of it. */
const needed = {
  file: new Set(['ftyp', 'styp', 'wide', 'mdat', 'moov', 'moof', 'mfra', 'sidx', 'ssix']),
  moov: new Set(['mvhd', 'trak', 'mvex', 'iods', 'pssh']),
  trak: new Set(['tkhd', 'edts', 'mdia', 'load', 'tapt', 'clip', 'matt']),
}

/** No index of a video that a member may upload comes near it. */
const LARGEST_INDEX = 32 * 1024 * 1024

interface Box {
  name: string
  start: number
  /** Where its content begins. */
  body: number
  end: number
}

/** Reads the head of the box at `start`; null where there can't be one. `head` holds the bytes from there on. */
function boxAt(head: Uint8Array, start: number, limit: number): Box | null {
  if (head.length < 8) return null
  const short = number(head, 0, 4)
  if (short === 1 && head.length < 16) return null
  const length = short === 0 ? limit - start : short === 1 ? number(head, 8, 8) : short
  const body = start + (short === 1 ? 16 : 8)
  return start + length < body ? null : { name: name(head, 4), start, body, end: start + length }
}

function boxesIn(bytes: Uint8Array, { body, end }: Pick<Box, 'body' | 'end'>) {
  const boxes: Box[] = []
  for (let at = body; at < end; ) {
    const box = boxAt(bytes.subarray(at, Math.min(at + 16, end)), at, end)
    // Some lists end with zeros in place of a box.
    if (!box || box.name === '\0\0\0\0') {
      boxes.push({ name: '', start: at, body: end, end })
      break
    }
    if (box.end > end) throw new RangeError(`The box ${box.name} is longer than what it lies in.`)
    boxes.push(box)
    at = box.end
  }
  return boxes
}

/** The head of a box that means nothing. What is too short for one becomes zeros. */
function emptyHead(length: number) {
  if (length < 8) return new Uint8Array(length)
  const free = [0x66, 0x72, 0x65, 0x65]
  return new Uint8Array(
    length < 2 ** 32 ? [...toBytes(length, 4), ...free] : [...toBytes(1, 4), ...free, ...toBytes(length, 8)],
  )
}

async function tracesInMovie({ size, read }: Source) {
  const changes: Change[] = []
  let hasIndex = false
  for (let at = 0; at < size; ) {
    const box = boxAt(await read(at, Math.min(16, size - at)), at, size)
    const isNeeded = box && needed.file.has(box.name)
    // Recordings that were cut off end within their pictures, and what some phones append is no box.
    const end = Math.min(box?.end ?? size, size)
    if (!isNeeded) {
      const head = emptyHead(end - at)
      changes.push({ at, bytes: head }, { at: at + head.length, bytes: end - at - head.length })
    } else if (box.name === 'moov') {
      if (end - at > LARGEST_INDEX || box.end > size) throw new RangeError('The index is too long.')
      const index = await read(at, end - at)
      changes.push(...cleanIndex(index, box.body - at), { at, bytes: index })
      hasIndex = true
    }
    at = end
  }
  if (!hasIndex) throw new Error('The file has no index.')
  return changes
}

/** Empties what an index tells, in place, and gives the changes to what lies elsewhere. */
function cleanIndex(index: Uint8Array, body: number) {
  const changes: Change[] = []
  const empty = ({ start, end }: Box) => {
    index.fill(0, start, end)
    index.set(emptyHead(end - start), start)
  }
  /** When it was made and changed, which stands at the beginning of three kinds of boxes. */
  const forgetTimes = ({ body }: Box) => index.fill(0, body + 4, body + 4 + (index[body] === 1 ? 16 : 8))

  const movie = boxesIn(index, { body, end: index.length })
  const isInFragments = movie.some(box => box.name === 'mvex')
  if (!movie.some(box => box.name === 'mvhd')) throw new Error('The index has no head.')
  for (const box of movie) {
    if (box.name === 'mvhd') forgetTimes(box)
    if (!needed.moov.has(box.name)) empty(box)
    if (box.name !== 'trak') continue

    const track = boxesIn(index, box)
    const media = track.filter(one => one.name === 'mdia').flatMap(one => boxesIn(index, one))
    const handler = media.find(one => one.name === 'hdlr')
    const content = handler && name(index, handler.body + 8)
    const tables = media
      .filter(one => one.name === 'minf')
      .flatMap(one => boxesIn(index, one))
      .filter(one => one.name === 'stbl')
      .flatMap(one => boxesIn(index, one))

    // Action cameras and drones write their place every second, as a track of its own. Fragments need all their tracks.
    if (content !== 'vide' && content !== 'soun' && !isInFragments) {
      changes.push(...samplesOf(index, tables))
      empty(box)
      continue
    }
    for (const one of track) {
      if (one.name === 'tkhd') forgetTimes(one)
      if (!needed.trak.has(one.name)) empty(one)
    }
    for (const one of media) {
      if (one.name === 'mdhd') forgetTimes(one)
      if (one.name === 'udta' || one.name === 'meta' || one.name === 'uuid') empty(one)
    }
    // The handler's own name and that of the encoder are often the camera's.
    if (handler) index.fill(0, Math.min(handler.body + 12, handler.end), handler.end)
    const format = tables.find(one => one.name === 'stsd')
    if (content === 'vide' && format && format.end >= format.body + 90) {
      index.fill(0, format.body + 58, format.body + 90)
    }
  }
  return changes
}

/** Where a track's samples lie in the file: runs of chunks with equally many samples, whose sizes stand in a list. */
function samplesOf(index: Uint8Array, tables: Box[]): Change[] {
  const table = (...names: string[]) => tables.find(box => names.includes(box.name))
  const [sizes, runs, places] = [table('stsz'), table('stsc'), table('stco', 'co64')]
  if (!sizes || !runs || !places) return []
  const equalSize = number(index, sizes.body + 4, 4)
  const width = places.name === 'co64' ? 8 : 4
  const samplesInRun = (run: number) => number(index, runs.body + 8 + run * 12 + 4, 4)
  const firstChunkOf = (run: number) => number(index, runs.body + 8 + run * 12, 4)
  const runCount = number(index, runs.body + 4, 4)

  const changes: Change[] = []
  let run = 0
  let sample = 0
  for (let chunk = 0; chunk < number(index, places.body + 4, 4); chunk++) {
    if (run + 1 < runCount && firstChunkOf(run + 1) === chunk + 1) run += 1
    let length = 0
    for (let left = samplesInRun(run); left > 0; left--) {
      length += equalSize || number(index, sizes.body + 12 + sample * 4, 4)
      sample += 1
    }
    changes.push({ at: number(index, places.body + 8 + chunk * width, width), bytes: length })
  }
  return changes
}

// WebM and Matroska are elements in elements, each with a number for its name and its length

const SEGMENT = 0x18538067
const CLUSTER = 0x1f43b675
const INFO = 0x1549a966
const CHECKSUM = 0xbf
/** Tags, attached files and chapters. */
const TOLD = new Set([0x1254c367, 0x1941a469, 0x1043a770])
/** Of what stands about the whole video, players need its length and the unit of its times. */
const NEEDED_INFO = new Set([0x2ad7b1, 0x4489, 0xec])

const WINDOW = 64 * 1024

async function tracesInMatroska({ size, read }: Source) {
  let held = { at: 0, bytes: new Uint8Array() }
  const elementAt = async (at: number) => {
    if (at < held.at || at + 12 > held.at + held.bytes.length) {
      held = { at, bytes: await read(at, Math.min(WINDOW, size - at)) }
    }
    const start = at - held.at
    // The first byte begins with a zero for each further one.
    const idLength = Math.clz32(held.bytes[start] ?? 0) - 23
    const sizeLength = Math.clz32(held.bytes[start + idLength] ?? 0) - 23
    if (idLength > 4 || sizeLength > 8) throw new RangeError(`There is no element at ${at}.`)
    const id = number(held.bytes, start, idLength)
    const firstOfSize = (held.bytes[start + idLength] ?? 0) % 2 ** (8 - sizeLength)
    const length =
      firstOfSize * 256 ** (sizeLength - 1) + number(held.bytes, start + idLength + 1, sizeLength - 1)
    const body = at + idLength + sizeLength
    // What is recorded while it is sent doesn't know its length.
    const isOpen = length >= 2 ** (7 * sizeLength) - 1
    return { id, start: at, body, isOpen, end: isOpen ? size : Math.min(body + length, size) }
  }

  const changes: Change[] = []
  let hasSegment = false
  for (let at = 0; at < size; ) {
    const { id, start, body, end, isOpen } = await elementAt(at)
    if (id === SEGMENT) hasSegment = true
    if (TOLD.has(id)) {
      if (isOpen) throw new RangeError('The tags have no end.')
      const length = end - start
      const head = length < 9 ? [0xec, 0x80 + length - 2] : [0xec, 1, ...toBytes(length - 9, 7)]
      changes.push({ at, bytes: new Uint8Array(head) }, { at: at + head.length, bytes: length - head.length })
    }
    if (id === INFO) {
      for (let inner = body; inner < end; ) {
        const fact = await elementAt(inner)
        if (fact.id === CHECKSUM) changes.push({ at: inner, bytes: new Uint8Array([0xec]) })
        else if (!NEEDED_INFO.has(fact.id)) changes.push({ at: fact.body, bytes: fact.end - fact.body })
        inner = fact.end
      }
    }
    // Into the whole, and into clusters whose end isn't known: what follows them stands in line with their content.
    at = id === SEGMENT || (id === CLUSTER && isOpen) ? body : end
  }
  if (!hasSegment) throw new Error('The file holds no video.')
  return changes
}
