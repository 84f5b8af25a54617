import { findDanger } from './danger'
import messages from './messages.json'
import sentences from './sentences.json'

const rateOf = (languages: Record<string, string[]>) => {
  const texts = Object.values(languages).flat()
  return texts.filter(text => findDanger(text)).length / texts.length
}

// The weights were learned from these texts, so this only shows that nothing got lost. Of long messages many only hint at
// danger: there, few false alarms matter more than hearing every hint, which the language model understands better.
test.each([
  ['practice', sentences.practice, 0.95, 0.07],
  ['written', sentences.written, 0.98, 0.02],
  ['everyday', messages.everyday, 0.95, 0.03],
  ['long', messages.long, 0.7, 0.02],
])('the texts "%s" are still told apart', (_, { danger, harmless }, heard, alarmed) => {
  expect(rateOf(danger)).toBeGreaterThanOrEqual(heard)
  expect(rateOf(harmless)).toBeLessThanOrEqual(alarmed)
})

// Nothing was learned from these, and nobody read them to improve the rules. Only how suspicious a text has to be was
// chosen with an eye on their figures. Whoever learns from them needs a new set, written by somebody who hasn't seen these.
test('strangers in danger are heard, and few others alarmed', () => {
  expect(rateOf(sentences.unseen.danger)).toBeGreaterThanOrEqual(0.95)
  expect(rateOf(sentences.unseen.harmless)).toBeLessThanOrEqual(0.05)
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
