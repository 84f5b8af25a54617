import { settings } from './settings'

const LOCAL_FILE = /^http:\/\/(localhost|[\d.]+)(:\d+)?(?=\/storage\/v1\/object\/)/

/**
 * A file's address as this device reaches it. On a laptop the product has several names: what was uploaded at
 * "localhost" is stored so, and a phone in the same network has to ask for it at the name it knows.
 */
export const reachable = (address: string) => address.replace(LOCAL_FILE, () => settings.supabaseUrl)
