import { Hono } from 'hono'
import type { Platform } from '../platform'

export function storageApi(_platform: Platform): Hono {
  return new Hono()
}
