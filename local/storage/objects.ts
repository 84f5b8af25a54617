/*
 * Holds the queries on buckets and objects. Each function takes the client to run on, and that
 * choice decides whose rights apply: the pool's, or the caller's when `asCaller` hands over its
 * client. An upload picks one of `WRITES` and passes it to `writeObject`, and the row's `version`
 * then leads from the object to its file. Values go in as parameters, except for the sort order of
 * a listing.
 */
import type pg from 'pg'
import type { Caller } from '../platform'
import type { Bucket, ReceivedFile } from './receive'

export interface StoredObject {
  id: string
  name: string
  version: string
  bucket_id: string
  metadata: { mimetype: string; cacheControl: string; eTag: string; size: number }
  user_metadata: unknown
  created_at: Date
  updated_at: Date
}

/**
 * Just `query`, so that the pool and a single connection both fit.
 */
type Client = Pick<pg.Pool, 'query'>
type Place = { bucket: string; name: string }

export async function findBucket(client: Client, id: string): Promise<Bucket | undefined> {
  const { rows } = await client.query(
    'select id, public, file_size_limit, allowed_mime_types from storage.buckets where id = $1',
    [id],
  )
  return rows[0]
}

/**
 * A row without a version has no file to serve and counts as not found.
 */
export async function findObject(client: Client, { bucket, name }: Place): Promise<StoredObject | undefined> {
  const { rows } = await client.query(
    `select id, name, version, bucket_id, metadata, user_metadata, created_at, updated_at
     from storage.objects where bucket_id = $1 and name = $2 and version is not null`,
    [bucket, name],
  )
  return rows[0]
}

const INSERT = `
  insert into storage.objects (bucket_id, name, version, metadata, user_metadata, owner, owner_id)
  values ($1, $2, $3, $4, $5, $6, $7)`
/**
 * Starts at `set`, so that it fits both `on conflict ... do update` and a plain `update`. All
 * three statements number their seven parameters alike, and `writeObject` can fill any of them
 * with one array.
 */
const REPLACE = `
  set version = $3, metadata = $4, user_metadata = $5, owner = $6, owner_id = $7,
    updated_at = now(), last_accessed_at = now()`

/** How an upload treats an object that has its name already. */
export const WRITES = {
  insert: INSERT,
  upsert: `${INSERT} on conflict (bucket_id, name) do update ${REPLACE}`,
  update: `update storage.objects ${REPLACE} where bucket_id = $1 and name = $2`,
}

/** Answers whether a row was written. Nothing is read back: who may add files may not always see them. */
export async function writeObject(
  client: Client,
  statement: string,
  { bucket, name }: Place,
  file: ReceivedFile,
  { claims }: Caller,
): Promise<boolean> {
  const metadata = {
    eTag: file.etag,
    size: file.size,
    mimetype: file.type,
    cacheControl: file.cacheControl,
    lastModified: new Date().toISOString(),
    contentLength: file.size,
    httpStatusCode: 200,
  }
  // Null when the token names no user.
  const owner = claims.sub ?? null
  // The user's metadata is turned into text here because `pg` would send an array as a Postgres
  // array, not as JSON.
  const { rowCount } = await client.query(statement, [
    ...[bucket, name, file.version, metadata],
    ...[JSON.stringify(file.userMetadata), owner, owner],
  ])
  // Zero rows come from an update whose object is missing or out of the caller's reach. A refused
  // insert throws instead.
  return rowCount === 1
}

/**
 * Names that match nothing, or that a policy keeps from the caller, are simply absent from the
 * result.
 */
export async function deleteObjects(client: Client, bucket: string, names: string[]) {
  const { rows } = await client.query(
    `delete from storage.objects where bucket_id = $1 and name = any ($2)
     returning id, bucket_id, name, owner, owner_id, metadata, user_metadata, created_at, updated_at, last_accessed_at`,
    [bucket, names],
  )
  return rows
}

export interface Listing {
  prefix: string
  search: string
  limit: number
  offset: number
  sortBy: { column: 'name' | 'updated_at' | 'created_at' | 'last_accessed_at'; order: 'asc' | 'desc' }
}

/** One folder's files and folders. */
export async function listFolder(client: Client, bucket: string, listing: Listing) {
  const { column, order } = listing.sortBy
  // `/a/b//` becomes `a/b`. The query gets it with one slash at the end, so that folder `a`
  // doesn't match `ab.txt`.
  const folder = listing.prefix.replace(/^\/+|\/+$/g, '')
  // For folder `a`, `a/b.txt` leaves the rest `b.txt`, a file. `a/in/c.txt` and `a/in/d.txt` leave
  // rests with a slash, and `distinct` makes them one folder `in` with a null id. Limit and offset
  // count files and folders together.
  const { rows } = await client.query(
    `with entries as (
       select substr(name, length($2) + 1) as rest, * from storage.objects
       where bucket_id = $1 and starts_with(name, $2)
     )
     select rest as name, id, updated_at, created_at, last_accessed_at, metadata
     from entries where strpos(rest, '/') = 0 and starts_with(lower(rest), lower($3))
     union all
     select distinct split_part(rest, '/', 1), null::uuid, null::timestamptz, null::timestamptz, null::timestamptz, null::jsonb
     from entries where strpos(rest, '/') > 0 and starts_with(lower(rest), lower($3))
     order by ${column} ${order}, name limit $4 offset $5`,
    [bucket, folder && `${folder}/`, listing.search, listing.limit, listing.offset],
  )
  return rows
}
