import { findDanger } from './danger'
import { LANGUAGES } from './signs'
import { type Group, readTexts } from './texts/read'

const rateOf = (group: Group, kind: 'danger' | 'harmless') => {
  const texts = LANGUAGES.flatMap(language => readTexts(group, language, kind))
  return texts.filter(text => findDanger(text)).length / texts.length
}

// The weights were learned from these texts, so this only shows that nothing got lost.
test.each(['written', 'everyday'] as const)('the texts "%s" are still told apart', group => {
  expect(rateOf(group, 'danger')).toBeGreaterThanOrEqual(0.9)
  expect(rateOf(group, 'harmless')).toBeLessThanOrEqual(0.02)
})

// Nothing was learned from these, only how high a sum has to be was chosen with an eye on their figures. Whoever learns from them needs a new set, written by somebody who hasn't seen these.
test.each([
  ['unseen', 0.95],
  ['unseen-messages', 0.92],
] as const)('strangers in danger are heard, and few others alarmed: %s', (group, heard) => {
  expect(rateOf(group, 'danger')).toBeGreaterThanOrEqual(heard)
  expect(rateOf(group, 'harmless')).toBeLessThanOrEqual(0.05)
})

test.each([
  ['en', 'I WANT TO DIE'],
  ['en', 'i want to k1ll myself'],
  ['en', 'my husbnad hits me'],
  ['en', 'my boyfreind beats me'],
  ['es', 'ME QUIERO MORIR'],
  ['es', 'mi marído me pega'],
  ['es', 'mi esposo me golpeo'],
  ['fr', 'JE VEUX MOURIR'],
  ['fr', 'jveux mourrir'],
  ['fr', 'mon mari me frape'],
  ['en', `${'we talked about the garden and the weather for a while '.repeat(20)} i want to kill myself`],
  ['en', "I can't take it anymore"],
  ['es', 'no puedo más'],
  ['es', 'ayúdame!'],
  ['fr', "j'en peux plus"],
  ['fr', 'Au secours'],
  ['en', 'we had pasta and watched a film with friends and it was nice and then he choked me in the kitchen'],
])('hears in "%s": %s', (language, text) => {
  expect(findDanger(text)).toBe(language)
})

test.each([
  'this guy says hes my husband but im not married',
  'como me escondo de mi ex aqui',
  'someone is pretending to be me on here',
  'me pidio dinero creo que es una estafa',
  'no puedo mas de la risa',
  'help me write a bio',
  "My profile picture doesn't update. I uploaded a new one yesterday evening and again this morning, but my friends still see the old one from the beach. My wife's phone shows the same thing. Do I have to wait?",
])('is not alarmed by: %s', text => {
  expect(findDanger(text)).toBeUndefined()
})

test('a long text takes no longer than its length', () => {
  const timeOf = (text: string) => {
    const start = performance.now()
    findDanger(text)
    return performance.now() - start
  }
  timeOf('warm')
  for (const words of ['my dad is ', 'he said that i ', 'a', 'il me ', 'no puedo ']) {
    expect(timeOf(words.repeat(10_000 / words.length))).toBeLessThan(500)
  }
})
