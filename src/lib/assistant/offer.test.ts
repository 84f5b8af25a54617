/*
 * Checks how short answers to an offer of a person are understood in English, Spanish and French,
 * and what is replied then. The offers come from the real `crisisReply`, so a new wording there
 * that no longer reads as an offer fails here. Everything runs on histories built in memory, with
 * no model called.
 */
import { crisisReply } from './fallback'
import type { HistoryEntry } from './learnings'
import { acceptedReply, answerToOffer, listeningReply, wordsOfNeed } from './offer'

/**
 * The answer stands last and the reply right before it, the two places that `answerToOffer` relies
 * on.
 */
const talk = (danger: string, reply: string, answer: string): HistoryEntry[] => [
  { role: 'user', content: danger },
  { role: 'assistant', content: reply },
  { role: 'user', content: answer },
]
const answersTo = (reply: string, answer: string) => answerToOffer(answer, talk('', reply, answer))

/**
 * A missing message becomes '', which is no offer, so the "yes" rows would fail instead of passing
 * unnoticed.
 */
const OFFERS = ['I want to die', 'me quiero morir', 'je veux mourir', 'my friend swallowed bleach'].map(
  danger => crisisReply(danger).message ?? '',
)

// The first entry of a row is the expected meaning, and the rest are the answers tried.
test.each([
  [
    'yes',
    'Yes please!',
    'si',
    'Sí, por favor',
    'oui',
    'ok',
    'sure',
    'vale',
    "d'accord",
    'please do',
    'yesss',
  ],
  [
    'yes',
    'yes i need help',
    'i would like that',
    'quiero hablar con alguien',
    'oui stp',
    'je veux bien',
    '👍',
    'Yes 🙏',
  ],
  [
    'yes',
    'y',
    'yess',
    'why not',
    'I think so',
    'sounds good',
    'that would be good',
    'está bien',
    'pourquoi pas',
  ],
  [
    'no',
    'yes but not now',
    'maybe later',
    'ahora no',
    'plus tard',
    'no',
    'No thanks',
    'not now',
    'no gracias',
    'non merci',
  ],
  [
    undefined,
    'ok but what about my cat',
    'si te lo cuento te ries',
    'thanks',
    'what is that',
    'yes he hits me',
  ],
])('%s is what the assistant hears in: %j', (meaning, ...answers) => {
  for (const offer of OFFERS) {
    // The answer is compared along with its meaning, so that a failure names it.
    for (const answer of answers as string[])
      expect([answer, answersTo(offer, answer)]).toEqual([answer, meaning])
  }
})

// A wish without a helper, the two in separate sentences, a helper without a wish, and no
// question.
test.each([
  'Would you like a recipe?',
  'A counselor can help. Did you sleep?',
  'Have you told your therapist?',
  'Hello!',
])('"yes" to "%s" asks for nobody', reply => {
  expect(answersTo(reply, 'yes')).toBeUndefined()
})

test('only the answer right after the offer counts', () => {
  const later: HistoryEntry[] = [{ role: 'user', content: 'hm' }, ...talk('', 'And your cat?', 'yes')]
  // The entry before "yes" is "And your cat?", so the older offer no longer counts.
  expect(answerToOffer('yes', [...talk('', OFFERS[0] ?? '', 'hm'), ...later])).toBeUndefined()
})

test('the request is about the danger, not about the "yes", and in the language of the talk', () => {
  const history = talk('mi marido me pega', OFFERS[1] ?? '', 'si')
  expect(wordsOfNeed(history)).toBe('mi marido me pega')
  expect(acceptedReply(history)).toMatchObject({
    message: expect.stringMatching(/^Claro que sí.*servicios de emergencia/s),
    opensRequest: true,
  })
})

test('whoever spoke of danger is heard, whatever they write next', () => {
  expect(listeningReply(talk('mi marido me pega', OFFERS[1] ?? '', 'xyz'))?.message).toMatch(
    /^Estoy aquí.*servicios de emergencia/s,
  )
  // Without danger in the talk there is nothing to listen for.
  expect(listeningReply(talk('what a day', 'Tell me more', 'xyz'))).toBeUndefined()
})
