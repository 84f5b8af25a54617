import path from 'node:path'
import { reverse, setBackend, type Tensor3D } from '@tensorflow/tfjs'
import { setWasmPaths } from '@tensorflow/tfjs-backend-wasm'
import {
  detectAllFaces,
  extractFaceTensors,
  type FaceDetection,
  type FaceLandmarks68,
  nets,
  SsdMobilenetv1Options,
  TinyFaceDetectorOptions,
  tf,
  type WithFaceLandmarks,
} from '@vladmandic/face-api/dist/face-api.node-wasm.js'
import sharp from 'sharp'

/** Larger pictures show no more and take longer. */
const LONGEST_SIDE = 1024
/** Empty space around the picture, by its longer side: a face that fills a selfie isn't found without it. */
const MARGIN = 0.4
/** What a picture may unfold to in memory. */
const MOST_PIXELS = 50_000_000

/** Smaller faces are blurred, and blurred faces all look alike. */
const LEAST_SIZE = 60
const LEAST_CERTAINTY = 0.6
/** Whoever stands behind counts as somebody else in the picture only from this part of the largest face's size. */
const BYSTANDER = 0.6

/** How much surer it must be that a face stands upright in a turned picture. */
const SURER = 0.1
/** Tilts of fewer degrees change nothing. */
const LEAST_TILT = 2

/** Says why a picture gives no face. */
export class NoFace extends Error {
  constructor(
    readonly reason: 'no_face' | 'unclear_face' | 'several_faces' | 'no_picture',
    message: string,
  ) {
    super(message)
  }
}

let ready: Promise<void> | undefined

async function load() {
  const folder = (name: string) => path.dirname(require.resolve(`${name}/package.json`))
  setWasmPaths(`${folder('@tensorflow/tfjs-backend-wasm')}/dist/`)
  await setBackend('wasm')
  const models = path.join(folder('@vladmandic/face-api'), 'model')
  for (const net of [
    nets.ssdMobilenetv1,
    nets.tinyFaceDetector,
    nets.faceLandmark68Net,
    nets.faceRecognitionNet,
  ]) {
    await net.loadFromDisk(models)
  }
}

/**
 * The 128 numbers that describe the one face in a picture: the closer those of two faces, the surer they are one
 * person's. Refuses when it isn't clear whose face is meant.
 */
export async function describeFace(bytes: Buffer): Promise<number[]> {
  ready ??= load()
  await ready
  const picture = await standUp(await decode(bytes))
  const [largest, second] = (await facesIn(picture)).sort((one, other) => sizeOf(other) - sizeOf(one))
  if (!largest) throw new NoFace('no_face', 'No face was found in the picture.')
  if (sizeOf(largest) < LEAST_SIZE || largest.detection.score < LEAST_CERTAINTY) {
    throw new NoFace('unclear_face', 'The face in the picture is not clear enough.')
  }
  if (second && sizeOf(second) > sizeOf(largest) * BYSTANDER) {
    throw new NoFace('several_faces', 'The picture shows more than one face.')
  }
  const level = await levelEyes(picture, largest)
  return describe(level.picture, level.face)
}

/** Pixels in memory. */
interface Picture {
  data: Buffer
  info: { width: number; height: number; channels: 1 | 2 | 3 | 4 }
}

type Face = WithFaceLandmarks<{ detection: FaceDetection }>

const pixelsOf = ({ data, info }: Picture) => sharp(data, { raw: info }).raw()
const asPicture = { resolveWithObject: true } as const

async function decode(bytes: Buffer): Promise<Picture> {
  const small = await sharp(bytes, { limitInputPixels: MOST_PIXELS })
    .rotate()
    .resize({ width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside', withoutEnlargement: true })
    .flatten({ background: 'grey' })
    .toColourspace('srgb')
    .raw()
    .toBuffer(asPicture)
    .catch(() => {
      throw new NoFace('no_picture', 'This is not a picture.')
    })
  return surround(small, Math.round(MARGIN * Math.max(small.info.width, small.info.height)))
}

const surround = (picture: Picture, margin: number): Promise<Picture> =>
  pixelsOf(picture)
    .extend({ top: margin, bottom: margin, left: margin, right: margin, background: 'grey' })
    .toBuffer(asPicture)

/** Clockwise, by degrees. The middle stays the middle. */
const turn = (picture: Picture, degrees: number): Promise<Picture> =>
  pixelsOf(picture).rotate(degrees, { background: 'grey' }).toBuffer(asPicture)

/** Lets `look` see a picture, and frees its memory afterwards. */
async function withTensor<Seen>({ data, info }: Picture, look: (pixels: tf.Tensor3D) => Promise<Seen>) {
  const pixels = tf.tensor3d(data, [info.height, info.width, info.channels], 'int32')
  try {
    return await look(pixels)
  } finally {
    pixels.dispose()
  }
}

const facesIn = (picture: Picture): Promise<Face[]> =>
  withTensor(picture, async pixels =>
    detectAllFaces(pixels, new SsdMobilenetv1Options({ minConfidence: 0.5 })).withFaceLandmarks(),
  )

const sizeOf = ({ detection: { box } }: Face) => Math.min(box.width, box.height)

/**
 * A picture that lies on its side or head: not every camera notes how it was held. The small detector has hardly seen
 * such faces, and so it tells them from upright ones; the large one finds them either way.
 */
async function standUp(picture: Picture): Promise<Picture> {
  const options = new TinyFaceDetectorOptions({ inputSize: 224, scoreThreshold: 0.1 })
  const certainty = (one: Picture) =>
    withTensor(one, async pixels =>
      Math.max(0, ...(await detectAllFaces(pixels, options)).map(({ score }) => score)),
    )
  let upright = picture
  let most = (await certainty(picture)) + SURER
  for (const degrees of [90, 180, 270]) {
    const turned = await turn(picture, degrees)
    const sure = await certainty(turned)
    if (sure > most) [upright, most] = [turned, sure]
  }
  return upright
}

/**
 * Turns the picture so that the eyes of the face are level. The describing network has learned from such faces: it takes
 * a tilted one for somebody else, and two tilted strangers for one person.
 */
async function levelEyes(picture: Picture, face: Face): Promise<{ picture: Picture; face: Face }> {
  const tilt = tiltOf(face.landmarks)
  if (Math.abs(tilt) < LEAST_TILT) return { picture, face }
  const { box } = face.detection
  const reach = Math.round(Math.max(box.width, box.height) * 1.5)
  const square = await pixelsOf(await surround(picture, reach))
    .extract({
      left: Math.max(0, Math.round(box.x + box.width / 2)),
      top: Math.max(0, Math.round(box.y + box.height / 2)),
      width: 2 * reach,
      height: 2 * reach,
    })
    .toBuffer(asPicture)
  const turned = await turn(square, -tilt)
  const fromMiddle = ({ detection }: Face) =>
    Math.hypot(
      detection.box.x + detection.box.width / 2 - turned.info.width / 2,
      detection.box.y + detection.box.height / 2 - turned.info.height / 2,
    )
  const [same] = (await facesIn(turned)).sort((one, other) => fromMiddle(one) - fromMiddle(other))
  return same && fromMiddle(same) < sizeOf(face) / 2 ? { picture: turned, face: same } : { picture, face }
}

/** How far the line through the eyes leans, in degrees clockwise. */
function tiltOf(landmarks: FaceLandmarks68): number {
  const sum = (points: { x: number; y: number }[]) =>
    points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }), { x: 0, y: 0 })
  const [left, right] = [sum(landmarks.getLeftEye()), sum(landmarks.getRightEye())]
  return (Math.atan2(right.y - left.y, right.x - left.x) * 180) / Math.PI
}

/** Looks at the face and at its mirror image: what the two have in common is more the person and less the photo. */
async function describe(picture: Picture, { landmarks }: Face): Promise<number[]> {
  const [face] = (await withTensor(picture, pixels => extractFaceTensors(pixels, [landmarks.align()]))) as [
    tf.Tensor3D,
  ]
  // The package brings its own types for the same tensors.
  const mirrored = reverse(face as unknown as Tensor3D, 1) as unknown as tf.Tensor3D
  try {
    const [seen, mirror] = (await nets.faceRecognitionNet.computeFaceDescriptor([face, mirrored])) as [
      Float32Array,
      Float32Array,
    ]
    return Array.from(seen, (value, i) => (value + (mirror[i] as number)) / 2)
  } finally {
    face.dispose()
    mirrored.dispose()
  }
}
