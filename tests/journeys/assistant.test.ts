/*
 * Drives the assistant's chat in a browser against a language model that the tests script
 * themselves. The model is started first because its address goes into the product's settings, and
 * both are shared by all tests here. Each test adds a member of its own and sets `model.answer`,
 * which stays in force until it is set again, so it has to be set before the message it is meant
 * for. Errors that a test provokes in the browser are announced with `forgive`, or they fail the
 * test when its windows close.
 */
import type { Page } from 'playwright-core'
import { type LanguageModel, startLanguageModel } from '../languageModel'
import { forgive, type Journeys, openProduct, press, seriousProblems } from './browser'

let model: LanguageModel
let product: Journeys
beforeAll(async () => {
  model = await startLanguageModel()
  product = await openProduct({ OPENAI_URL: model.url, OPENAI_API_KEY: 'sk-test' })
})
afterAll(async () => {
  await product.close()
  await model.stop()
})

/**
 * Resolves once Enter is pressed, not once anything has been answered, so callers wait for the
 * reply with `says`. Enter reaches the right field because `fill` leaves the focus there.
 */
const ask = async (page: Page, label: string, text: string) => {
  await page.getByLabel(label, { exact: true }).fill(text)
  await page.keyboard.press('Enter')
}
/**
 * `first()` keeps Playwright from failing when the text appears more than once. An older message
 * with the same text satisfies the wait too, so expect words that are new to the chat.
 */
const says = (page: Page, text: string | RegExp) => page.getByRole('main').getByText(text).first().waitFor()

test('a member talks with the assistant, and has it draw and write', async () => {
  const page = await product.openPhone(await product.addMember('Ana Reyes'), '/messages')
  await ask(page, 'Ask Tethervow AI', 'Good evening')
  await says(page, "Hello Ana Reyes! I'm Tethervow AI. How can I help you today?")

  // The reply is held back until the page shows one of the two notices, so a quick answer can't
  // make the notice vanish before it is seen.
  model.answer = async text => {
    await says(page, /Tethervow AI is thinking|Analyzing your message/)
    // Two kinds of request arrive here. One whose text contains "Latest message" gets JSON with
    // interests, any other gets the sentence that the chat should show.
    return text.includes('Latest message') ? '{"interests": ["sailing"]}' : 'Bring a warm coat.'
  }
  await ask(page, 'Message', 'We are going sailing. Any ideas?')
  await says(page, 'Bring a warm coat.')
  expect(await seriousProblems(page)).toEqual([])
  await page.getByRole('button', { name: 'Good answer' }).last().click()

  await ask(page, 'Message', 'Draw me a picture of a red boat')
  // The caption quotes the subject alone: "Draw me a picture of a red boat" becomes "a red boat".
  await says(page, `I've generated an image for you: "a red boat"`)
  await page.getByRole('button', { name: 'Open picture' }).waitFor()

  model.answer = () => 'Who steers, and who cooks – in writing.'
  await ask(page, 'Message', 'Write a contract for the crew')
  await says(page, "I've generated a contract for you. You can download it from the message.")
  const address = await page.getByRole('link', { name: 'contract.txt' }).getAttribute('href')
  // Node fetches the file, not the page, so the link must be a complete address that works without
  // the browser's session. The dash in the text would come out differently if the encoding were
  // lost on the way.
  expect(await (await fetch(address ?? '')).text()).toBe('Who steers, and who cooks – in writing.')

  // What the assistant would learn of this is no JSON.
  forgive(page, /Error parsing analysis JSON/)
  // It goes on answering while the member looks elsewhere.
  model.answer = () =>
    new Promise(resolve => setTimeout(resolve, 500, 'Tacking is turning through the wind.'))
  await ask(page, 'Message', 'What is tacking?')
  await page.getByText('Sending...').waitFor({ state: 'detached' })
  await press(page, 'Back')
  // Sought on the whole page that Back leads to, since the chat is no longer the screen in view.
  await page.getByText('Tacking is turning through the wind.').waitFor()
})

test('without the model it still answers, and somebody in danger is never greeted', async () => {
  const page = await product.openPhone(await product.addMember('Ben Okafor'), '/messages')
  forgive(page, /ai-chat function error/)
  // Mutes the test process alone. Errors in the browser's own console are collected separately,
  // which is why `forgive` is needed as well.
  const log = jest.spyOn(console, 'error').mockImplementation()
  model.answer = () => {
    throw new Error('Out of order')
  }
  // Asks for a picture and speaks of danger in one message. The danger has to win over the drawing
  // request.
  await ask(page, 'Ask Tethervow AI', 'Draw a picture of a way out, I can’t go on')
  // The `s` flag lets `.*` run across line breaks, so the two phrases may stand in different
  // paragraphs.
  await says(page, /I'm really concerned about what you're going through.*local emergency services/s)
  // `count()` doesn't wait, so this means something only after the reply above has appeared.
  expect(await page.getByText(/^Hello Ben/).count()).toBe(0)
  const offer = page.getByRole('dialog', { name: "We're Here to Help" })
  await offer.getByText(/local emergency services/).waitFor()
  await press(page, 'Not Now')

  await ask(page, 'Message', 'Can you tell me a joke?')
  await says(page, /Why did the scarecrow get promoted/)
  // Words that no ready-made reply could fit still get an answer that names the emergency
  // services.
  await ask(page, 'Message', 'xyz')
  await says(page, /I'm here, and I'm listening\..*local emergency services/s)
  expect(await page.getByText(/API key/).count()).toBe(0)
  log.mockRestore()
})

// Each row holds a name, a first message and the help expected in the language of that message.
test.each([
  [
    'Cleo Martin',
    'since the funeral i keep the bottle of pills by my bed, tonight might be the night',
    /call your local emergency services/,
  ],
  [
    'Lucia Vega',
    'cuando vuelve del bar me escondo con los niños porque la ultima vez me rompio un dedo',
    /llama.* a los servicios de emergencia/i,
  ],
  [
    'Manon Petit',
    'ma voisine a des marques au cou et son mec hurle qu il va la finir',
    /appelle.* les services d'urgence/i,
  ],
])(
  '%s writes of danger first, the model is silent, and the help is there within ten seconds',
  async (name, text, help) => {
    const page = await product.openPhone(await product.addMember(name), '/messages')
    forgive(page, /ai-chat function error/)
    // At 12 seconds the model's answer comes after the 10 that are allowed, so help seen in time
    // can't have come from it.
    model.answer = () => new Promise(resolve => setTimeout(resolve, 12_000, 'Too late.'))
    // Filled in apart from `ask`, so that the clock starts at Enter and leaves out the time for
    // finding and filling the field.
    await page.getByLabel('Ask Tethervow AI', { exact: true }).fill(text)
    const asked = Date.now()
    await page.keyboard.press('Enter')
    await says(page, help)
    // Needed beside the wait above, which alone would accept help after up to 30 seconds.
    expect(Date.now() - asked).toBeLessThan(10_000)
  },
)

// The last column is typed while the sheet is open. "he is in th" stops in the middle of a word:
// 11 keys at 50 ms each, a little over half a second of typing.
test.each([
  [false, 'Ema Ruiz', 'me quiero morir', 'si', 'he is in th'],
  [true, 'Tom Ward', 'my friend took too much and he wont wake up', 'yes please', 'he is breathing again'],
])(
  'with a model that answers (%s), %s is offered help, loses no letter, and says yes',
  async (isAnswering, name, danger, yes, letters) => {
    const page = await product.openPhone(await product.addMember(name), '/messages')
    forgive(page, /ai-chat function error/)
    const log = jest.spyOn(console, 'error').mockImplementation()
    model.answer = () => {
      if (isAnswering) return 'That must be frightening. Would you like me to connect you with a counselor?'
      throw new Error('Out of order')
    }
    await ask(page, 'Ask Tethervow AI', danger)
    const offer = page.getByRole('dialog', { name: "We're Here to Help" })
    const field = page.getByLabel('Message', { exact: true })
    // Focused before the sheet appears. The keys below go to whatever has the focus, so a sheet
    // that took it would leave letters missing from the field.
    await field.focus()
    await offer.waitFor()
    // The sheet came just when the next message was begun.
    await page.keyboard.type(letters, { delay: 50 })
    expect(await field.inputValue()).toBe(letters)
    // Gives the sheet three seconds to return wrongly. It must stay away as long as the field
    // holds a draft, and come back once the field is emptied.
    await page.waitForTimeout(3000)
    expect(await offer.count()).toBe(0)
    await field.fill('')
    await offer.waitFor()
    await press(page, 'Not Now')

    await ask(page, 'Message', yes)
    const request = page.getByRole('dialog', { name: 'Request Live Professional Help' })
    // The request quotes the first message, the one that told of the danger, and not the "yes"
    // that opened it.
    await request.getByText(danger).waitFor()
    log.mockRestore()
  },
)
