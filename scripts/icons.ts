import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json'
import subsetFont from 'subset-font'

/**
 * Leaves only those icons in the font of an exported app that its source names. The file is named by its content, so
 * that browsers may keep it and still get new icons.
 *
 * Run as `tsx scripts/icons.ts dist`.
 */

const TEXT = /'([a-z0-9-]+)'|"([a-z0-9-]+)"/g
const PUT_TOGETHER = /`[^`\n]*(\$\{(?!string\})[^}`]*\}-(outline|sharp|circle)|-\$\{[^}`]*\}-outline)[^`\n]*`/

/** Every text in the source that is an icon's name. Some mean something else, which costs less than a missing icon. */
export function iconsIn(source: string): (keyof typeof glyphs)[] {
  const [putTogether] = PUT_TOGETHER.exec(source) ?? []
  if (putTogether) throw new Error(`Write the names of icons out, or the font will lack them: ${putTogether}`)
  return [...source.matchAll(TEXT)]
    .map(([, single, double]) => (single ?? double) as keyof typeof glyphs)
    .filter(name => Object.hasOwn(glyphs, name))
}

function usedIcons() {
  const source = path.resolve(__dirname, '../src')
  const files = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter(
    file => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file),
  )
  return new Set(files.flatMap(file => iconsIn(readFileSync(path.join(source, file), 'utf8'))))
}

/** A script of the export whose table of icons lists only those in use. */
export function withUsedIcons(script: string) {
  const used = Object.fromEntries([...usedIcons()].map(name => [name, glyphs[name]]))
  const cut = script.replace(/exports=\{accessibility:\d+,[^}]*\}/, () => `exports=${JSON.stringify(used)}`)
  if (cut === script) throw new Error('The first script has no table of icons.')
  return cut
}

async function cutFont(folder: string) {
  const icons = usedIcons()
  const whole = path.join(folder, 'fonts/ionicons.woff2')
  const text = [...icons].map(name => String.fromCodePoint(glyphs[name])).join('')
  const font = await subsetFont(readFileSync(whole), text, { targetFormat: 'woff2' })

  const name = `ionicons-${createHash('sha256').update(font).digest('hex').slice(0, 32)}.woff2`
  writeFileSync(path.join(folder, 'fonts', name), font)
  rmSync(whole)
  const page = path.join(folder, 'index.html')
  writeFileSync(page, readFileSync(page, 'utf8').replaceAll('ionicons.woff2', name))
}

if (process.argv[1]?.endsWith('icons.ts')) void cutFont(process.argv[2] ?? 'dist')
