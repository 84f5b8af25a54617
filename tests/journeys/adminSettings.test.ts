/*
 * Takes the assistant from its admin settings to a member's chat: a provider key is tested, a
 * prompt is saved, a suggested one is approved, and the request that reaches the model is
 * examined. The model server starts first because the product is opened with its address. The test
 * sets model.answer to decide what comes back and reads model.asked to see what was sent.
 */
import { type LanguageModel, startLanguageModel } from '../languageModel'
import { answer, becomes, type Journeys, openProduct, press, seriousProblems } from './browser'

let model: LanguageModel
let product: Journeys
beforeAll(async () => {
  model = await startLanguageModel()
  product = await openProduct({ OPENAI_URL: model.url })
})
afterAll(async () => {
  // The product goes first, so that it cannot ask a model that has already stopped.
  await product.close()
  await model.stop()
})

test('a super admin sets up the assistant, and members hear it', async () => {
  const root = await product.addMember('Sue Root', { user: { role: 'super_admin' } })
  const page = await product.openPhone(root)
  await press(page, /^Admin Dashboard/)
  await press(page, /^App Settings/)
  const key = page.getByLabel('OpenAI API Key', { exact: true })

  await key.fill('sk-right')
  await press(page, 'Test (Server)')
  await answer(page, 'Success', 'OK', 'OpenAI key is valid and working (server-side).')
  await key.fill('sk-wrong')
  // The refused key is expected to be logged as an error. The spy keeps that out of the output and
  // is lifted right after, so later errors are seen again.
  const log = jest.spyOn(console, 'error').mockImplementation()
  await press(page, 'Test (Server)')
  await answer(page, 'Test Failed', 'OK', 'The provider does not accept the key.')
  log.mockRestore()
  // What is stored still works.
  await key.fill('')
  await press(page, 'Test (Server)')
  await answer(page, 'Success')
  // With the field empty the stored key is used: the last request carries sk-right, not sk-wrong
  // and not an empty value.
  expect(model.asked.at(-1)?.key).toBe('Bearer sk-right')

  await page.getByLabel('RESEND_API_KEY').fill('re_1')
  await press(page, 'Save Providers')
  await answer(page, 'Saved')
  await page.reload()
  await page.getByLabel('From name').waitFor()
  await becomes(() => page.getByLabel('From name').inputValue(), 'Tethervow')
  // A stored key is not shown again. The field comes back empty, and only the note beside it tells
  // that there is one.
  await becomes(() => page.getByLabel('RESEND_API_KEY').inputValue(), '')
  await becomes(() => page.getByText('Stored. Leave empty to keep it.').count(), 2)

  await page.getByLabel('System Prompt').fill('Speak like a lighthouse keeper.')
  await press(page, 'Save Version')
  await answer(page, 'Saved', 'OK', 'New AI prompt version saved.')
  // The answer is split at WHY: the part before it becomes the prompt, the part after it the
  // reason shown with the suggestion.
  model.answer = () => 'Speak like an old lighthouse keeper.\nWHY:\nIt was too short.'
  await press(page, 'Generate Suggestion')
  await answer(page, 'Suggestion created')
  await press(page, 'Refresh')
  await page.getByText('It was too short.').waitFor()
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Approve')
  await answer(page, 'Approve Suggestion?', 'Approve')
  await answer(page, 'Approved')
  await page.getByText('No pending suggestions yet.').waitFor()

  const ana = await product.openPhone(await product.addMember('Ana Reyes'), '/messages')
  // Not every request is the chat itself. One that contains 'Latest message' gets an empty JSON
  // object, the others get the sentence the member should see.
  model.answer = text => (text.includes('Latest message') ? '{}' : 'The light is on.')
  await ana.getByLabel('Ask Tethervow AI', { exact: true }).fill('Are you awake?')
  await ana.keyboard.press('Enter')
  await ana.getByLabel('Message', { exact: true }).fill('Which way is the harbour?')
  await ana.keyboard.press('Enter')
  await ana.getByRole('main').getByText('The light is on.').first().waitFor()
  const chats = model.asked.filter(
    ({ body }) => body.messages?.at(-1)?.content === 'Which way is the harbour?',
  )
  // The first message has to be the approved suggestion and no longer the version saved by hand
  // before it.
  expect(chats[0]?.body.messages?.[0]?.content).toBe('Speak like an old lighthouse keeper.')
})
