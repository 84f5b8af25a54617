/*
 * Builds the HTTP routes that store, serve, sign, list and delete files. An upload is received
 * into a temporary file, then its row is written with the caller's rights, and in that same step
 * the file takes its final name, the version in the row. Reads look up the row first and leave the
 * content to `serveObject`. Public and signed addresses read through the pool, the others ask for
 * the caller's rights through `asCaller`. Handlers refuse by throwing, and `answerError` forms the
 * answer.
 */
import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { open, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { jwtVerify, SignJWT } from 'jose'
import { z } from 'zod'
import { asCaller, callerOf } from '../caller'
import type { Platform } from '../platform'
import { answerError, bucketNotFound, objectNotFound, StorageError } from './errors'
import { deleteObjects, findBucket, findObject, listFolder, WRITES, writeObject } from './objects'
import { readToEnd, receiveFile } from './receive'
import { serveObject } from './serve'
import { UndecidedFiles } from './undecidedFiles'

/**
 * Empty parts are refused, so a name can't begin or end with a slash or hold two in a row: `a//b`
 * has an empty part in the middle. `\w` covers ASCII only, so `ü` fails too.
 */
const NAME = z
  .string()
  .max(1024)
  .regex(/^[\w/!\-.*'() &$@=;:+,?]+$/)
  .refine(name => name.split('/').every(part => part !== '' && part !== '.' && part !== '..'))
const SECONDS = z.number().int().positive()
const SIGN_ONE = z.object({ expiresIn: SECONDS })
const SIGN_MANY = z.object({ expiresIn: SECONDS, paths: z.array(z.string()).max(1000) })
const REMOVE = z.object({ prefixes: z.array(z.string()).min(1).max(1000) })
/**
 * `listFolder` puts `column` and `order` into the text of its query, so both must stay closed
 * lists.
 */
const LIST = z.object({
  prefix: z.string().default(''),
  search: z
    .string()
    .nullish()
    .transform(text => text ?? ''),
  limit: z.number().int().min(1).max(1000).default(100),
  offset: z.number().int().min(0).default(0),
  sortBy: z
    .object({
      column: z.enum(['name', 'updated_at', 'created_at', 'last_accessed_at']).default('name'),
      order: z.enum(['asc', 'desc']).default('asc'),
    })
    .default({ column: 'name', order: 'asc' }),
})

/** Files in buckets. Policies on `storage.objects` decide who may do what with them. */
export function storageApi(platform: Platform): Hono {
  const { pool, keys, filesDir } = platform
  // Runs before there are routes, when this process has no upload under way whose `.part` file
  // could be deleted.
  prepareFolder(filesDir)
  const undecided = new UndecidedFiles(filesDir)
  const app = new Hono()
  app.onError((error, c) => answerError(c, error))
  app.notFound(c => answerError(c, new StorageError(404, 'not_found', 'No such address')))

  const placeOf = (c: Context) => ({
    bucket: c.req.param('bucket') ?? '',
    name: readName(c.req.param('name')),
  })

  // Caller, name and bucket are checked before the body is touched, so an upload refused for one
  // of them has written no file.
  async function receive(c: Context) {
    const caller = await callerOf(c.req.raw.headers, keys)
    const place = placeOf(c)
    const bucket = await findBucket(pool, place.bucket)
    if (!bucket) throw bucketNotFound()
    return { caller, place, file: await receiveFile(c.req.raw, bucket, filesDir) }
  }

  async function upload(c: Context, statement: string) {
    const { caller, place, file } = await receive(c).catch(async error => {
      // Returns at once if `receiveFile` has taken the body already. A failure to read is dropped,
      // so that the client gets the first error.
      await readToEnd(c.req.raw).catch(() => {})
      throw error
    })
    try {
      await asCaller(platform, caller, async client => {
        // The row comes first: a policy, a taken name or an update that matches nothing throws
        // here, before the file has its final name.
        if (!(await writeObject(client, statement, place, file, caller))) throw objectNotFound()
        // Noted before the rename, so that a file left by a crash after it can be judged later by
        // whether its row exists.
        await undecided.add(file.version)
        await rename(file.temporaryPath, path.join(filesDir, file.version))
        await syncFolder(filesDir)
      })
      await undecided.forget(file.version)
    } catch (error) {
      // After the rename this path is gone, which `force` lets pass. The renamed file is left
      // alone, as the row may have been stored even though the connection broke.
      await rm(file.temporaryPath, { force: true })
      undecided.failed(file.version)
      throw error
    }
    await undecided.settle(pool)
    await deleteDiscarded(platform)
    // Read through the pool, as the caller may be allowed to add an object but not to see it.
    const stored = await findObject(pool, place)
    return c.json({ Key: `${place.bucket}/${place.name}`, Id: stored?.id })
  }

  // A hidden object and a missing one get the same 404, so the answer doesn't tell that a name
  // exists.
  const visibleObject = async (c: Context) => {
    const caller = await callerOf(c.req.raw.headers, keys)
    const object = await asCaller(platform, caller, client => findObject(client, placeOf(c)))
    if (!object) throw objectNotFound()
    return object
  }

  const sign = async (place: string, expiresIn: number) => {
    const token = await new SignJWT({ url: place })
      .setProtectedHeader({ alg: 'HS256' })
      .setIssuedAt()
      .setExpirationTime(Math.floor(Date.now() / 1000) + expiresIn)
      .sign(keys.jwtSecret)
    return `/object/sign/${place}?token=${token}`
  }

  // Routes match in the order they are added. The addresses with a fixed second part must precede
  // `/object/:bucket/:name`, which would take `public` for a bucket.
  app.get('/object/public/:bucket/:name{.+}', async c => {
    const place = placeOf(c)
    if (!(await findBucket(pool, place.bucket))?.public) throw bucketNotFound()
    const object = await findObject(pool, place)
    if (!object) throw objectNotFound()
    return serveObject(c.req.raw, object, { folder: filesDir, shared: true })
  })

  app.get('/object/sign/:bucket/:name{.+}', async c => {
    const place = placeOf(c)
    const signed = await jwtVerify(c.req.query('token') ?? '', keys.jwtSecret, {
      algorithms: ['HS256'],
    }).catch((error: Error) => {
      throw new StorageError(400, 'InvalidJWT', error.message)
    })
    // Ties the token to one object. Policies aren't asked again here, they were when the address
    // was signed.
    if (signed.payload.url !== `${place.bucket}/${place.name}`) {
      throw new StorageError(400, 'InvalidSignature', 'The signature is of another object')
    }
    const object = await findObject(pool, place)
    if (!object) throw objectNotFound()
    return serveObject(c.req.raw, object, { folder: filesDir, shared: false })
  })

  app.get('/object/info/:bucket/:name{.+}', async c => {
    const { metadata, user_metadata, ...object } = await visibleObject(c)
    return c.json({
      ...object,
      size: metadata.size,
      content_type: metadata.mimetype,
      cache_control: metadata.cacheControl,
      etag: metadata.eTag,
      metadata: user_metadata ?? {},
      last_modified: object.updated_at,
    })
  })

  app.get('/object/:bucket/:name{.+}', async c => {
    const place = placeOf(c)
    // Read for public buckets too, so a token that `callerOf` refuses gets no file from them
    // either.
    await callerOf(c.req.raw.headers, keys)
    const shared = (await findBucket(pool, place.bucket))?.public ?? false
    const object = shared ? await findObject(pool, place) : await visibleObject(c)
    if (!object) throw objectNotFound()
    return serveObject(c.req.raw, object, { folder: filesDir, shared })
  })

  const json = bodyLimit({ maxSize: 2 * 1024 * 1024 })

  app.post('/object/sign/:bucket', json, async c => {
    const { expiresIn, paths } = await readJson(c, SIGN_MANY)
    const { bucket } = c.req.param()
    const caller = await callerOf(c.req.raw.headers, keys)
    const visible = await asCaller(platform, caller, async client => {
      const { rows } = await client.query(
        'select name from storage.objects where bucket_id = $1 and name = any ($2)',
        [bucket, paths],
      )
      return new Set(rows.map(row => row.name))
    })
    // The answers keep the order of `paths`, and a name that isn't visible gets an error of its
    // own instead of failing the rest.
    const answers = paths.map(async name =>
      visible.has(name)
        ? { path: name, error: null, signedURL: await sign(`${bucket}/${name}`, expiresIn) }
        : {
            path: name,
            error: 'Either the object does not exist or you do not have access to it',
            signedURL: null,
          },
    )
    return c.json(await Promise.all(answers))
  })

  app.post('/object/sign/:bucket/:name{.+}', json, async c => {
    const { expiresIn } = await readJson(c, SIGN_ONE)
    const object = await visibleObject(c)
    return c.json({ signedURL: await sign(`${object.bucket_id}/${object.name}`, expiresIn) })
  })

  app.post('/object/list/:bucket', json, async c => {
    const listing = await readJson(c, LIST)
    const caller = await callerOf(c.req.raw.headers, keys)
    return c.json(
      await asCaller(platform, caller, client => listFolder(client, c.req.param('bucket'), listing)),
    )
  })

  app.delete('/object/:bucket', json, async c => {
    const { prefixes } = await readJson(c, REMOVE)
    const caller = await callerOf(c.req.raw.headers, keys)
    const deleted = await asCaller(platform, caller, client =>
      deleteObjects(client, c.req.param('bucket'), prefixes),
    )
    // Comes after `asCaller` has finished, so that the list of discarded files includes those of
    // the objects just deleted.
    await deleteDiscarded(platform)
    return c.json(deleted)
  })

  app.post('/object/:bucket/:name{.+}', c =>
    upload(c, c.req.header('x-upsert') === 'true' ? WRITES.upsert : WRITES.insert),
  )
  app.put('/object/:bucket/:name{.+}', c => upload(c, WRITES.update))

  return app
}

function readName(name: string | undefined): string {
  const read = NAME.safeParse(name)
  if (!read.success) throw new StorageError(400, 'InvalidKey', `Invalid key: ${name}`)
  return read.data
}

async function readJson<T>(c: Context, schema: z.ZodType<T>): Promise<T> {
  // A body that is no JSON becomes `undefined`, which the object schemas refuse with a 400.
  const read = schema.safeParse(await c.req.json().catch(() => undefined))
  if (read.success) return read.data
  throw new StorageError(400, 'InvalidRequest', z.prettifyError(read.error))
}

/** Uploads that a stopped server left half received are nobody's. */
function prepareFolder(folder: string) {
  if (!existsSync(folder)) mkdirSync(folder, { recursive: true, mode: 0o700 })
  for (const name of readdirSync(folder)) {
    // Matches the names that `writeFile` gives to unfinished uploads. Finished files have no
    // ending and stay.
    if (/^[0-9a-f-]{36}\.part$/.test(name)) rmSync(path.join(folder, name), { force: true })
  }
}

/** Puts the files' names on disk, as a stored object must outlive a power cut. */
async function syncFolder(folder: string) {
  const handle = await open(folder)
  await handle.sync().finally(() => handle.close())
}

/** Deletes the files that no object has any more. One that can't be deleted stays noted for the next time. */
async function deleteDiscarded({ pool, filesDir }: Platform) {
  const { rows } = await pool.query('select version from storage.discarded_files limit 1000')
  if (rows.length === 0) return
  const versions: string[] = rows.map(row => path.basename(row.version))
  // Files go before their notes: after a stop in between, the next run finds the notes again, and
  // `force` accepts that the files are gone.
  await Promise.all(versions.map(version => rm(path.join(filesDir, version), { force: true })))
  await pool.query('delete from storage.discarded_files where version = any ($1)', [versions])
}
