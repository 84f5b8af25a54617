import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { SpokenLanguage } from '../danger'

/**
 * The texts to learn from and to measure with: "practice" has many pairs that are hard to tell apart, "written" and "everyday"
 * what people write, "passages" what stands in the midst of longer messages, "messages" such messages. From "unseen…" nothing
 * is learned.
 */
export type Group =
  'practice' | 'written' | 'everyday' | 'passages' | 'messages' | 'unseen' | 'unseen-messages'

export function readTexts(group: Group, language: SpokenLanguage, kind: 'danger' | 'harmless'): string[] {
  const file = path.join(__dirname, `${group}.${language}.${kind}.txt`)
  return existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : []
}
