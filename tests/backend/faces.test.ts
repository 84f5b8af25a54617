/*
 * Runs the face search end to end, with a recognition service on a local port, a test backend that
 * is told its address and key, and apps opened for members. Portraits are cut out of sample
 * pictures, altered, uploaded as partner photos and searched for through the app. One long test
 * takes a single couple through its states in order, from pending to accepted, blocked and hidden,
 * so each expectation rests on the steps before it.
 */
import sharp from 'sharp'
import { faceService } from '../../faces/service'
import { listen } from '../../local/http'
import { rememberFaceService } from '../../scripts/faceProvider'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
let stopService: () => Promise<void>

beforeAll(async () => {
  backend = await startTestBackend()
  const faces = faceService('the key')
  // Port 0 lets the system pick a free one. The real number is known only once the server listens,
  // so the backend is told the address afterwards.
  const server = await listen(faces.app, { upgrade: () => false }, 0, '127.0.0.1')
  await rememberFaceService(backend.backend, `http://127.0.0.1:${server.port}`, 'the key')
  // Server and service are local to this setup, so the closure is what lets the teardown reach
  // them.
  stopService = async () => {
    await server.stop()
    faces.stop()
  }
})
afterAll(async () => {
  await stopService()
  await backend.stop()
})

// People in pictures that come with the recognition package: number of the picture, and where their face is.
const mona = { picture: 3, x: 1173, y: 378 }
const nora = { picture: 6, x: 810, y: 480 }

/**
 * x and y are the middle of a 420 pixel square: for `mona` it starts at left 963 and top 168. A
 * middle nearer than 210 pixels to the left or top edge would give a negative offset, which sharp
 * refuses.
 */
const photoOf = ({ picture, x, y }: typeof mona) =>
  sharp(require.resolve(`@vladmandic/face-api/demo/sample${picture}.jpg`))
    .extract({ left: x - 210, top: y - 210, width: 420, height: 420 })
    .jpeg()
    .toBuffer()

/** As another camera would take it: from the other side, askew, darker, paler and much smaller. */
const otherPhotoOf = async (person: typeof mona) =>
  sharp(await photoOf(person))
    .flop()
    .rotate(15, { background: '#888' })
    .modulate({ brightness: 0.7, saturation: 0.6 })
    .resize(260)
    .jpeg({ quality: 60 })
    .toBuffer()

/**
 * Counts for phone numbers and file names alike, so neither repeats. The first couple takes 1 for
 * the phone, +12125551001, and 2 for the file, partner-face-2.jpg.
 */
let photos = 0
async function upload(who: Member, photo: Buffer) {
  const files = who.client.storage.from('avatars')
  const name = `partner-photos/partner-face-${++photos}.jpg`
  const { error } = await files.upload(name, photo, { contentType: 'image/jpeg' })
  if (error) throw error
  return files.getPublicUrl(name).data.publicUrl
}

const open = (who: Member | string) =>
  openApp(backend, who, { modules: () => require('#/lib/faceSearch') as typeof import('#/lib/faceSearch') })

/** `owner` registers `partner` with a photo, and the partner accepts. */
async function couple(owner: Member, partner: Member, photo: Buffer) {
  const phone = `+1212555${1000 + ++photos}`
  // The account gets the same number that the registration below names for the partner.
  await backend.pool.query('update users set phone_number = $2 where id = $1', [partner.id, phone])
  const { data, error } = await owner.client.rpc('register_relationship', {
    name: partner.name,
    phone,
    relationship_type: 'married',
    partner: partner.id,
    face_photo: await upload(owner, photo),
  })
  if (error) throw error
  // Handed back instead of run, so that a test can look at the couple while the request is still
  // pending. It takes the first request found, which fits a partner who has just one.
  const accept = async () => {
    const { data: requests } = await partner.client.from('relationship_requests').select('id')
    const accepted = await partner.client.rpc('accept_relationship_request', { request: requests?.[0]?.id })
    if (accepted.error) throw accepted.error
  }
  return { id: data.id as string, accept }
}

test('another photo of a confirmed partner finds the couple; a stranger, a pending one and no face find nobody', async () => {
  jest.spyOn(console, 'error').mockImplementation()
  const [olga, ben] = [await backend.member('Olga Owner'), await backend.member('Mona Partner')]
  const { id, accept } = await couple(olga, ben, await photoOf(mona))
  const owner = await open(olga)
  expect(await owner.extra.storeFaceEmbedding(id)).toBe(true)

  const viewer = await open('Vera Viewer')
  const search = async (photo: Buffer, threshold?: number) =>
    viewer.extra.searchByFace(photo.toString('base64'), threshold)
  const other = await otherPhotoOf(mona)
  // The face is already stored by now, so finding nobody comes from the missing acceptance. The
  // same photo finds the couple right after it.
  expect(await search(other)).toEqual([])

  await accept()
  const found = await search(other)
  expect(found).toEqual([
    expect.objectContaining({
      relationshipId: id,
      partnerName: 'Mona Partner',
      partnerUserId: ben.id,
      userName: 'Olga Owner',
    }),
  ])
  expect(found[0]?.similarityScore).toBeGreaterThan(0.7)

  // A camera that didn't note how it was held.
  expect(await search(await sharp(other).rotate(90).toBuffer())).toHaveLength(1)

  const stranger = await photoOf(nora)
  expect(await search(stranger)).toEqual([])
  expect(await search(await sharp(stranger).rotate(-25).toBuffer())).toEqual([])
  // Asking for less likeness doesn't show everybody.
  expect(await search(stranger, 0)).toEqual([])

  const empty = await sharp({ create: { width: 400, height: 400, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer()
  expect(await viewer.extra.extractFaceFeatures(empty.toString('base64'))).toBeUndefined()
  expect(await search(empty)).toEqual([])
  expect(await search(Buffer.from('no picture'))).toEqual([])
  // Widens Mona's portrait to 840 by 420 and puts Nora's into the new right half, which gives one
  // picture with two faces.
  const both = await sharp(await photoOf(mona))
    .extend({ right: 420 })
    .composite([{ input: await photoOf(nora), left: 420, top: 0 }])
    .jpeg()
    .toBuffer()
  await expect(viewer.extra.findByFace(both.toString('base64'))).rejects.toThrow('more than one face')

  const described = async (photo: Buffer) =>
    (await viewer.extra.extractFaceFeatures(photo.toString('base64'))) ?? ''
  const [one, same, another, registered] = [
    await described(stranger),
    await described(await otherPhotoOf(nora)),
    await described(other),
    await described(await photoOf(mona)),
  ]
  const photo = other.toString('base64')
  // The three calls pass the same photo, the one `another` was described from, so only the pair of
  // descriptions differs between them.
  expect(await viewer.extra.compareFaces(one, same, photo)).toBeGreaterThan(0.7)
  expect(await viewer.extra.compareFaces(one, another, photo)).toBeLessThan(0.7)
  expect(await viewer.extra.compareFaces(another, registered, photo)).toBe(0)

  // The person found decides.
  await ben.client.from('blocked_users').insert({ blocker_id: ben.id, blocked_id: viewer.id })
  expect(await search(other)).toEqual([])
  // Lifting the block brings the couple back, which shows that the block alone had hidden it and
  // that the next empty answer comes from the privacy setting.
  await ben.client.from('blocked_users').delete().eq('blocked_id', viewer.id)
  expect(await search(other)).toHaveLength(1)
  await backend.pool.query(
    `update user_settings set privacy_settings = '{"searchVisibility": false}' where user_id = $1`,
    [ben.id],
  )
  expect(await search(other)).toEqual([])
  await Promise.all([owner.close(), viewer.close()])
}, 90_000)
