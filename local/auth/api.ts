import { Hono } from 'hono'
import type { Platform } from '../platform'

export function authApi(_platform: Platform): Hono {
  return new Hono()
}
