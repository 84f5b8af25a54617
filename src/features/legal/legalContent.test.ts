/*
 * Pins how legal texts are split into blocks and inline marks, including broken HTML, and that
 * long hostile-looking input is read in reasonable time.
 */
import { legalBlocks, marksIn } from './legalContent'

/** Short forms: "#2 Terms", "- One | Two", and a paragraph as it is. */
const drawn = (content: string) =>
  legalBlocks(content).map(block => {
    if (block.kind === 'heading') return `#${block.level} ${block.text}`
    return block.kind === 'list' ? `- ${block.items.join(' | ')}` : block.text
  })

// In the Markdown case, "more" joins item b, "1. c" stays a paragraph with its number, and the
// closing signs of "## Last ##" are dropped.
test.each([
  ['<h2>Terms</h2><p>First &amp; second</p>', ['#2 Terms', 'First & second']],
  ['<ol><li>One</li>\n<li>Two</li></ol>', ['- One | Two']],
  ['<P class="x">Hello <b>World</b>!</P>', ['Hello World !']],
  ['<h3>Part <em>A</em></h1>', ['#3 PartA']],
  ['<ul><li>Click <b>here</b> now</li></ul>', ['- Click here | now']],
  ['<ul><li>a</li><p>b</p><li>c</li></ul>', ['- a', 'b', 'c']],
  ['<ul><li>a</li><ul><li>b</li></ul><li>c</li></ul>', ['- a', '- b', 'c']],
  ['Plain text,\nin two lines', ['Plain text,\nin two lines']],
  [
    '# Terms\n\nOne\ntwo\n\n* a\n* b\n  more\n\n1. c\n---\n## Last ##',
    ['#1 Terms', 'One\ntwo', '- a | b more', '1. c', '#2 Last'],
  ],
  ['<p>a < b</p>', ['a b']],
  ['<p>1 > 0</p> <p', ['1 > 0', 'p']],
  ['<h1>Never <p>closed', ['Never closed']],
  ['<div></div>', ['']],
  ['<p>&copy; &#39;x&#39; &mdash;</p>', ["&copy; 'x' \u2014"]],
  ['<script>alert(1)</script><a href="javascript:alert(1)">x</a>', ['alert(1) x']],
])('%s', (content, blocks) => {
  expect(drawn(content)).toEqual(blocks)
})

// The stars in "2 * 3 * 4" are followed by spaces and so open nothing. The last link stays plain
// text because only http and https addresses are matched.
test('emphasis and links are told from signs that only look so', () => {
  expect(marksIn('**Bold** and *soft*, [us](https://x.example/a), 2 * 3 * 4, [no](javascript:1)')).toEqual([
    { kind: 'bold', text: 'Bold' },
    { text: ' and ' },
    { kind: 'italic', text: 'soft' },
    { text: ', ' },
    { kind: 'link', text: 'us', address: 'https://x.example/a' },
    { text: ', 2 * 3 * 4, [no](javascript:1)' },
  ])
})

// Both readers share the 2,000 ms. A reader that rescans the rest at each of 50,000 pieces would
// need over a billion steps.
test.each(['**a', '[a](', '*', '[', '# ', '- ', '<a', '<', '</', '<p>', '<li>x', '<h1>', 'a<b '])(
  'a long row of "%s" is read at once',
  piece => {
    const started = performance.now()
    legalBlocks(piece.repeat(50_000))
    marksIn(piece.repeat(50_000))
    expect(performance.now() - started).toBeLessThan(2000)
  },
)
