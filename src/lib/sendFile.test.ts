/*
 * Runs sendFile on real files in a temporary folder, through a replacement for expo-file-system
 * whose upload records the bytes instead of sending them. The test then compares what left with
 * what stayed on disk.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { sendFile } from './sendFile'

/**
 * Jest lifts jest.mock above the imports, and its factory may use outer variables only if their
 * names begin with "mock".
 */
const mockCache = fs.mkdtempSync(path.join(os.tmpdir(), 'cache-'))
const mockSent: Buffer[] = []

/** A device's files, kept in a folder of this machine. */
jest.mock('expo-file-system', () => {
  const { closeSync, copyFileSync, fstatSync, openSync, readFileSync, readSync, rmSync, writeSync } =
    jest.requireActual<typeof fs>('node:fs')
  class Handle {
    offset = 0
    readonly file: number
    constructor(file: number) {
      this.file = file
    }
    get size() {
      return fstatSync(this.file).size
    }
    readBytes(length: number) {
      const bytes = new Uint8Array(length)
      return bytes.subarray(0, readSync(this.file, bytes, 0, length, this.offset))
    }
    writeBytes(bytes: Uint8Array) {
      // Moves on by what was written, because sendFile sets the offset once and then writes long
      // runs of zeros in pieces.
      this.offset += writeSync(this.file, bytes, 0, bytes.length, this.offset)
    }
    close() {
      closeSync(this.file)
    }
  }
  class File {
    readonly uri: string
    constructor(...parts: string[]) {
      this.uri = parts.join('/')
    }
    /**
     * With "r+" the copy keeps its content; "w" would empty it on opening.
     */
    open = (mode: string) => new Handle(openSync(this.uri, mode === 'rw' ? 'r+' : 'r'))
    copy = async (to: File) => copyFileSync(this.uri, to.uri)
    delete = () => rmSync(this.uri)
    upload = async () => {
      mockSent.push(readFileSync(this.uri))
      return { status: 200, body: '' }
    }
  }
  return {
    File,
    FileMode: { ReadOnly: 'r', ReadWrite: 'rw' },
    Paths: {
      // A getter, because importing sendFile runs this factory before mockCache has its value.
      get cache() {
        return mockCache
      },
    },
  }
})

afterAll(() => fs.rmSync(mockCache, { recursive: true }))

test('a video leaves the phone without its place, and the one in the gallery keeps it', async () => {
  const sample = fs.readFileSync('scripts/samples/pictures/lanterns.mp4')
  // The four length bytes 0x000186a0 say 100,000, which the padding below fills up: more than the
  // 65,536 zeros sendFile writes at once.
  const told = Buffer.concat([Buffer.from([0, 1, 0x86, 0xa0]), Buffer.from('uuid+48.8577+002.2950/')])
  const film = Buffer.concat([sample, told, Buffer.alloc(100_000 - told.length)])
  const uri = path.join(mockCache, 'film.mp4')
  fs.writeFileSync(uri, film)

  const request = { address: 'https://example.com', headers: {} }
  await sendFile(uri, { ...request, type: 'video/mp4' })
  expect(mockSent[0]?.length).toBe(film.length)
  expect(mockSent[0]?.includes('48.8577')).toBe(false)
  expect(fs.readFileSync(uri).equals(film)).toBe(true)
  // The cleaned copy lay in this folder too and must be gone after the upload.
  expect(fs.readdirSync(mockCache)).toEqual(['film.mp4'])
})
