import path from 'node:path'
import { reverse, setBackend, type Tensor3D } from '@tensorflow/tfjs'
import { setWasmPaths } from '@tensorflow/tfjs-backend-wasm'
import {
  detectAllFaces,
  extractFaceTensors,
  nets,
  SsdMobilenetv1Options,
  tf,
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
  for (const net of [nets.ssdMobilenetv1, nets.faceLandmark68Net, nets.faceRecognitionNet]) {
    await net.loadFromDisk(models)
  }
}

/**
 * The 128 numbers that describe the one face in a picture: the closer those of two faces, the surer they are one
 * person's. Refuses when it isn't clear whose face is meant.
 */
export async function describeFace(picture: Buffer): Promise<number[]> {
  ready ??= load()
  await ready
  const pixels = await decode(picture)
  try {
    const found = await detectAllFaces(
      pixels,
      new SsdMobilenetv1Options({ minConfidence: 0.5 }),
    ).withFaceLandmarks()
    const [largest, second] = found
      .map(face => ({ ...face, size: Math.min(face.detection.box.width, face.detection.box.height) }))
      .sort((one, other) => other.size - one.size)
    if (!largest) throw new NoFace('no_face', 'No face was found in the picture.')
    if (largest.size < LEAST_SIZE || largest.detection.score < LEAST_CERTAINTY) {
      throw new NoFace('unclear_face', 'The face in the picture is not clear enough.')
    }
    if (second && second.size > largest.size * BYSTANDER) {
      throw new NoFace('several_faces', 'The picture shows more than one face.')
    }
    const [face] = await extractFaceTensors(pixels, [largest.landmarks.align()])
    return await describe(face as tf.Tensor3D)
  } finally {
    pixels.dispose()
  }
}

async function decode(picture: Buffer): Promise<tf.Tensor3D> {
  const small = await sharp(picture, { limitInputPixels: MOST_PIXELS })
    .rotate()
    .resize({ width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside', withoutEnlargement: true })
    .flatten({ background: 'grey' })
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true })
    .catch(() => {
      throw new NoFace('no_picture', 'This is not a picture.')
    })
  const margin = Math.round(MARGIN * Math.max(small.info.width, small.info.height))
  const { data, info } = await sharp(small.data, { raw: small.info })
    .extend({ top: margin, bottom: margin, left: margin, right: margin, background: 'grey' })
    .raw()
    .toBuffer({ resolveWithObject: true })
  return tf.tensor3d(data, [info.height, info.width, info.channels], 'int32')
}

/** Looks at the face and at its mirror image: what the two have in common is more the person and less the photo. */
async function describe(face: tf.Tensor3D): Promise<number[]> {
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
