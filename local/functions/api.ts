import { Hono } from 'hono'
import type { Platform } from '../platform'

export function functionsApi(_platform: Platform): Hono {
  return new Hono()
}
