/**
 * Legal texts are written in Markdown or in a small subset of HTML: headings, paragraphs and flat lists. Whatever else stands in
 * them is never drawn, so nothing in a stored text can act on its reader. Reads any text once, from left to right.
 */

export type Block =
  | { kind: 'heading'; level: number; text: string }
  | { kind: 'paragraph'; text: string }
  | { kind: 'list'; items: string[] }

type Token = { tag: string; closes: boolean } | { text: string }

const KNOWN_TAG = /^(h[1-6]|p|ul|ol|li)$/

function* tokensOf(content: string): Generator<Token> {
  const piece = /<(\/?)([a-z][a-z0-9]*)|[^<]+/gi
  const lastEnd = content.lastIndexOf('>')
  for (let match = piece.exec(content); match; match = piece.exec(content)) {
    const [whole, slash, name] = match
    if (name === undefined) {
      const text = whole.trim()
      if (text) yield { text }
    } else if (match.index > lastEnd) {
      // A sign that opens nothing: only it is skipped.
      piece.lastIndex = match.index + 1
    } else {
      piece.lastIndex = content.indexOf('>', piece.lastIndex) + 1
      const tag = name.toLowerCase()
      if (KNOWN_TAG.test(tag)) yield { tag, closes: slash === '/' }
    }
  }
}

const entities = [
  ['&nbsp;', ' '],
  ['&amp;', '&'],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
  ['&apos;', "'"],
  ['&mdash;', '\u2014'],
  ['&ndash;', '\u2013'],
  ['&hellip;', '\u2026'],
] as const

const decodeHtmlEntities = (text: string) =>
  entities.reduce((decoded, [entity, character]) => decoded.replaceAll(entity, character), text)

/** Lines, as Markdown marks them. What stands inside a line is marked by `marksIn`. */
function markdownBlocks(content: string): Block[] {
  const blocks: Block[] = []
  let last: Block | undefined
  const add = (block: Block) => {
    last = block
    blocks.push(block)
  }
  for (const line of content.split('\n')) {
    const text = line.trim()
    const heading = /^(#{1,6})\s+(.*)$/.exec(text)
    const item = /^[-*+]\s+(.*)$/.exec(text)
    if (!text || /^([-*_])(\s*\1){2,}$/.test(text)) last = undefined
    else if (heading) {
      add({ kind: 'heading', level: heading[1]?.length ?? 1, text: (heading[2] ?? '').replace(/\s#+$/, '') })
      last = undefined
    } else if (item) {
      if (last?.kind === 'list') last.items.push(item[1] ?? '')
      else add({ kind: 'list', items: [item[1] ?? ''] })
    } else if (/^\d{1,9}[.)]\s/.test(text)) {
      // Keeps its number: other parts of the text refer to it.
      add({ kind: 'paragraph', text })
    } else if (last?.kind === 'list') last.items.push(`${last.items.pop()} ${text}`)
    else if (last?.kind === 'paragraph') last.text += `\n${text}`
    else add({ kind: 'paragraph', text })
  }
  return blocks
}

export type Mark =
  { text: string; kind?: 'bold' | 'italic' } | { text: string; kind: 'link'; address: string }

const MARKS = /\*\*([^*\n]+)\*\*|__([^_\n]+)__|\*([^*\s][^*\n]*)\*|\[([^[\]\n]+)\]\((https?:\/\/[^\s()]+)\)/g

/** A line's emphasis and named links, in order, with the plain text between them. */
export function marksIn(line: string): Mark[] {
  const marks: Mark[] = []
  let end = 0
  for (const match of line.matchAll(MARKS)) {
    const [whole, stars, lines, star, name, address] = match
    if (match.index > end) marks.push({ text: line.slice(end, match.index) })
    end = match.index + whole.length
    if (name && address) marks.push({ kind: 'link', text: name, address })
    else if (star) marks.push({ kind: 'italic', text: star })
    else marks.push({ kind: 'bold', text: stars ?? lines ?? '' })
  }
  if (end < line.length) marks.push({ text: line.slice(end) })
  return marks
}

export function legalBlocks(content: string): Block[] {
  if (!/<\/?[a-z]/i.test(content)) return markdownBlocks(decodeHtmlEntities(content))
  const blocks: Block[] = []
  let paragraph: string[] = []
  let items: string[] = []
  let isInList = false
  let heading: { level: number; text: string } | null = null

  const flushParagraph = () => {
    if (paragraph.length) blocks.push({ kind: 'paragraph', text: decodeHtmlEntities(paragraph.join(' ')) })
    paragraph = []
  }
  const flushList = () => {
    if (items.length) blocks.push({ kind: 'list', items: items.map(decodeHtmlEntities) })
    items = []
    isInList = false
  }
  const addText = (text: string, endsItem: boolean) => {
    if (heading) heading.text += text
    else if (!isInList) paragraph.push(text)
    else if (endsItem || !items.length) items.push(text)
    else items.push(`${items.pop()} ${text}`)
  }

  const tokens = [...tokensOf(content)]
  for (const [index, token] of tokens.entries()) {
    if ('text' in token) {
      const next = tokens[index + 1]
      addText(token.text, Boolean(next && 'tag' in next && next.tag === 'li' && next.closes))
      continue
    }
    const { tag, closes } = token
    if (tag === 'li') continue
    if (tag.startsWith('h') && closes) {
      if (heading?.text) blocks.push({ kind: 'heading', ...heading, text: decodeHtmlEntities(heading.text) })
      heading = null
      continue
    }
    if (!closes || tag === 'p') flushParagraph()
    if (!closes || tag !== 'p') flushList()
    if (closes) continue
    if (tag.startsWith('h')) heading = { level: Number(tag[1]), text: '' }
    else if (tag !== 'p') isInList = true
  }
  flushParagraph()
  flushList()
  return blocks.length ? blocks : plainLines(content)
}

/** What is left of a text in which no tag made sense. */
const plainLines = (content: string): Block[] =>
  content
    .split('\n')
    .filter(line => line.trim())
    .map(line => {
      // Behind the last ">" no tag can end, so nothing there is searched for one.
      const end = line.lastIndexOf('>') + 1
      const text = line.slice(0, end).replace(/<[^>]*>/g, '') + line.slice(end)
      return { kind: 'paragraph', text: decodeHtmlEntities(text.trim()) }
    })
