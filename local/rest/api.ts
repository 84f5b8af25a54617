import { Hono } from 'hono'
import type { Platform } from '../platform'

export function restApi(_platform: Platform): Hono {
  return new Hono()
}
