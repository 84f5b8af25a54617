import type { Backend } from '../local/backend'

/**
 * Enters this installation's own face service among the providers, in use from the start. Later starts only bring its
 * address up to date: staff may have chosen another provider, or removed this one.
 */
export async function rememberFaceService({ platform }: Backend, address: string, key: string) {
  const { rowCount: isFirstStart } = await platform.pool.query(
    `insert into private.settings (name, value) values ('face_service', gen_random_uuid()) on conflict do nothing`,
  )
  if (isFirstStart) {
    await platform.pool.query(
      `insert into public.face_matching_providers (id, name, provider_type, is_active)
       select value::uuid, 'Tethervow face matching', 'custom', true from private.settings where name = 'face_service'`,
    )
  }
  await platform.pool.query(
    `update public.face_matching_providers set custom_api_endpoint = $1, custom_api_key = $2
     where id = (select value::uuid from private.settings where name = 'face_service')`,
    [address, key],
  )
}
