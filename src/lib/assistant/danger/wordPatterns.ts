/**
 * Finds what a text says by patterns of words. Each word of a text becomes one sign, so that a pattern is a regular
 * expression in which "HE ~2 HIT ME" spans words, not letters:
 *
 *     kill      the word
 *     suicid*   words that begin so
 *     HIT       one of the words that the vocabulary lists under this name, or one of its phrases
 *     ~3        up to three words of the same sentence; "..." up to eight
 *     &(a|b)    one of these stands somewhere near, before or after
 *     ^ $       the beginning and the end of a sentence
 *     (a|b c)?  as in regular expressions; so are (?!a b) and (?<!a b)
 */
export interface Vocabulary {
  /** Name → words. */
  words: Record<string, string>
  /** Name → pattern; may use words, and phrases that stand above it. */
  phrases: Record<string, string>
  /** Words that are recognised with one letter wrong, missing, too many or swapped. */
  slips: string
  /** Words that only look like such a slip. */
  distinct: string
  /** Short words that people write as one with the next: "jai" for "j'ai". */
  elided?: RegExp
}

const FIRST_SIGN = 0x4e00
const UNKNOWN = '_'
const SENTENCE_END = '\n'
const SHORTEST_MISSPELT = 5
const REMEMBERED = 5000

const TOKEN = /[A-Z][A-Z_0-9]*|[a-z0-9]+\*?|~\d+|\.{3}|\(\?<?[!=:]|\S/g
const isWord = (token: string) => /^[a-z0-9]/.test(token)

/** A word without one of its letters, in every way: two words that differ by one slip have one of these in common. */
const shortened = (word: string) => Array.from(word, (_, at) => word.slice(0, at) + word.slice(at + 1))

/** Writes "&(a|b)" as regular expressions do. */
const withNear = (pattern: string) => {
  const start = pattern.lastIndexOf('&')
  if (start < 0) return pattern
  let end = start + 1
  for (let depth = 0; end < pattern.length; end += 1) {
    if (pattern[end] === '(') depth += 1
    if (pattern[end] === ')') depth -= 1
    if (!depth) break
  }
  const near = pattern.slice(start + 1, end + 1)
  return withNear(`${pattern.slice(0, start)}((?=~30 ${near})|(?<=${near} ~30))${pattern.slice(end + 1)}`)
}

export function createReader({ words, phrases, slips, distinct, elided }: Vocabulary, patterns: string[]) {
  // Which names each word of the vocabulary has. A word in a pattern is its own name.
  const names = new Map<string, Set<string>>()
  const add = (word: string, name: string) => names.set(word, (names.get(word) ?? new Set()).add(name))
  for (const [name, list] of Object.entries(words)) for (const word of list.split(/\s+/)) add(word, name)
  for (const pattern of [...patterns, ...Object.values(phrases)]) {
    for (const token of pattern.match(TOKEN) ?? []) if (isWord(token)) add(token, token)
  }
  const stemOf = (word: string) => {
    for (let length = word.length; length > 1; length -= 1) {
      const stem = `${word.slice(0, length)}*`
      if (names.has(stem)) return stem
    }
    return undefined
  }
  for (const word of [...names.keys()].sort()) {
    const own = word.endsWith('*') ? word.slice(0, -1) : word
    const stem = stemOf(word.endsWith('*') ? own.slice(0, -1) : own)
    for (const name of (stem && names.get(stem)) || []) add(word, name)
  }

  // Words with the same names share a sign.
  const signs = new Map<string, string>()
  const signOfEntry = new Map<string, string>()
  const signsOfName = new Map<string, Set<string>>()
  for (const [word, own] of names) {
    const key = [...own].sort().join(' ')
    const sign = signs.get(key) ?? String.fromCharCode(FIRST_SIGN + signs.size)
    signs.set(key, sign)
    signOfEntry.set(word, sign)
    for (const name of own) signsOfName.set(name, (signsOfName.get(name) ?? new Set()).add(sign))
  }

  const misspelt = new Map<string, [word: string, without: number]>()
  for (const word of slips.split(/\s+/)) {
    for (const [at, short] of shortened(word).entries()) {
      if (!misspelt.has(short)) misspelt.set(short, [word, at])
    }
  }
  const keptApart = new Set(distinct.split(/\s+/))

  /** The word that was probably meant by one that nobody knows. */
  const slipOf = (word: string) => {
    if (word.length < SHORTEST_MISSPELT || keptApart.has(word) || signOfEntry.has(word) || stemOf(word))
      return undefined
    for (const [at, short] of [word, ...shortened(word)].entries()) {
      const [meant, without] = misspelt.get(short) ?? ['', 0]
      // One letter too many, too few or another one stands at the same place, two swapped ones next to it.
      if (meant[0] === word[0] && (!at || meant === short || Math.abs(at - 1 - without) < 2)) return meant
    }
    return misspelt.get(word)?.[0]
  }

  const find = (word: string): string | undefined => {
    const known = signOfEntry.get(word) ?? signOfEntry.get(stemOf(word) ?? '')
    if (known || keptApart.has(word)) return known
    if (elided) {
      const [whole, short = ''] = word.match(elided) ?? []
      const rest = whole && find(word.slice(short.length))
      if (rest && rest !== UNKNOWN) return (signOfEntry.get(short) ?? UNKNOWN) + rest
    }
    return signOfEntry.get(slipOf(word) ?? '')
  }
  let remembered = new Map<string, string>()
  const signOf = (word: string) => {
    let sign = remembered.get(word)
    if (!sign) {
      if (remembered.size > REMEMBERED) remembered = new Map()
      sign = find(word) ?? UNKNOWN
      remembered.set(word, sign)
    }
    return sign
  }

  const compile = (pattern: string): string =>
    (withNear(pattern).match(TOKEN) ?? [])
      .map(token => {
        if (token[0] === '~') return `.{0,${token.slice(1)}}?`
        if (token === '...') return '.{0,8}?'
        if (phrases[token]) return `(?:${compile(phrases[token])})`
        if (isWord(token) || words[token]) return `[${[...(signsOfName.get(token) ?? [])].sort().join('')}]`
        if (/^[A-Z]/.test(token)) throw new Error(`"${token}" is in no vocabulary`)
        return token === '(' ? '(?:' : token
      })
      .join('')

  return {
    /** One sign for each word, and one between sentences. */
    read: (text: string) =>
      (text.match(/[a-z0-9]+|\n/g) ?? []).map(word => (word === SENTENCE_END ? word : signOf(word))).join(''),
    compile: (list: string[], flags = '') => new RegExp(list.map(compile).join('|') || '(?!)', `m${flags}`),
  }
}
