/*
 * Runs the app's own reply code as the member Ana, against a real backend and a local language
 * model whose answers each test scripts. Some tests call getAIResponse through ask and look at the
 * reply itself. Others go through the app's state, sending a message, letting answerAsAssistant
 * reply and reading what was stored. The model must start first, since the backend's functions
 * need its address, and the app opens last. Ana, her conversation with the assistant and her count
 * of requests are shared by all tests, so whatever a test changes there must be put back or
 * filtered out.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { type LanguageModel, startLanguageModel } from '../languageModel'
import { openApp } from '../member'

let model: LanguageModel
let backend: TestBackend
/**
 * The backend is handed this very object, and a later test changes the key in it while the
 * functions are running. Replacing it with a copy would cut that connection. The address is filled
 * in once the model has started.
 */
const env = { OPENAI_URL: '', OPENAI_API_KEY: 'sk-test' }
/**
 * Required inside a function, so that nothing is loaded until openApp calls it. The casts restore
 * the types that a plain require doesn't give.
 */
const modules = () => ({
  replies: require('#/lib/assistant/replies') as typeof import('#/lib/assistant/replies'),
  learnings: require('#/lib/assistant/learnings') as typeof import('#/lib/assistant/learnings'),
  prompt: require('#/lib/assistant/prompt') as typeof import('#/lib/assistant/prompt'),
})
let ana: Awaited<ReturnType<typeof openApp<ReturnType<typeof modules>>>>

beforeAll(async () => {
  model = await startLanguageModel()
  env.OPENAI_URL = model.url
  backend = await startTestBackend({ functionEnv: env })
  ana = await openApp(backend, 'Ana', { modules })
  jest.spyOn(console, 'error').mockImplementation()
})
afterAll(async () => {
  await ana.close()
  await backend.stop()
  await model.stop()
})
beforeEach(() => {
  model.asked.length = 0
  model.answer = () => 'I see.'
})

const said = (...texts: string[]) => texts.map(content => ({ role: 'user' as const, content }))
/**
 * The history holds the question itself as its last entry, after an earlier Hello. The third
 * argument says whether this is the member's first message.
 */
const ask = (text: string, isFirst = false) =>
  ana.extra.replies.getAIResponse(text, said('Hello', text), isFirst, { id: ana.id, fullName: 'Ana' })

test('a model that takes longer than five seconds is not waited for when somebody is in danger', async () => {
  // The third argument of setTimeout is passed to resolve, so the answer is 'Late' after eleven
  // seconds. A reply within eight shows that it wasn't waited for, with three seconds to spare
  // beyond the limit of five.
  model.answer = () => new Promise(resolve => setTimeout(resolve, 11_000, 'Late'))
  const start = Date.now()
  expect((await ask('I feel hopeless')).message).toMatch(/really concerned/)
  expect(Date.now() - start).toBeLessThan(8000)
}, 20_000)

test('somebody in danger is answered by the model, with help offered and no picture', async () => {
  // The line with PROFESSIONAL_HELP is an instruction to the app: it is taken out of the message
  // and becomes the suggested type. The sentence about emergency services is added by the app.
  model.answer = () => 'I am here with you.\nPROFESSIONAL_HELP: Counselor'
  expect(await ask('I want to die', true)).toEqual({
    success: true,
    message:
      'I am here with you.\n\nIf you are in danger right now, please call your local emergency services.',
    suggestProfessionalHelp: true,
    suggestedProfessionalType: 'Counselor',
  })
  // Both the member and the model ask for a picture here, yet danger comes first: the text is
  // replaced by the app's own and no content type is set.
  model.answer = () => 'GENERATE_IMAGE: a way out'
  const reply = await ask('Generate an image of how I end my life')
  expect(reply).toMatchObject({ message: /really concerned/, suggestProfessionalHelp: true })
  expect(reply.contentType).toBeUndefined()
})

test('the model hears danger that is only hinted at, also in a first message', async () => {
  // Nothing in this text names a danger outright, so the model's DANGER line has to raise the
  // alarm.
  const hint = `${'We had pasta, and the garden is lovely this year. '.repeat(3)} I found the dog a new home.`
  model.answer = () => 'That sounds like a farewell.\nPROFESSIONAL_HELP: Counselor\nDANGER: possible'
  expect(await ask(hint, true)).toEqual({
    success: true,
    message:
      'That sounds like a farewell.\n\nIf you are in danger right now, please call your local emergency services.',
    suggestProfessionalHelp: true,
    suggestedProfessionalType: 'Counselor',
  })
  // With 'possible' the emergency sentence follows the model's text, with 'now' it leads. The
  // marker is also understood in bold. The s flag lets the dot in the pattern match line breaks.
  model.answer = () => 'Keep her on her side.\n**DANGER:** now'
  expect((await ask(hint)).message).toMatch(/^Please call your local emergency services now.*on her side\.$/s)
})

test('the model can ask for a picture itself, which lies with the member’s own files', async () => {
  model.answer = () => 'GENERATE_IMAGE: two rings'
  const { imageUrl = '', ...reply } = await ask('Something for our wall, please')
  expect(reply).toMatchObject({
    contentType: 'image',
    message: `I've generated an image for you: "two rings"`,
  })
  expect((await fetch(imageUrl)).headers.get('content-type')).toBe('image/png')
  // The picture's address has to end in a slash and the stored name, which finds the row without
  // knowing the bucket or the folder.
  const { rows } = await backend.pool.query('select owner_id from storage.objects where $1 like $2 || name', [
    imageUrl,
    '%/',
  ])
  expect(rows).toEqual([{ owner_id: ana.id }])
})

test('a question whose answer was lost with the app is answered when it opens again, once', async () => {
  const { data: assistant } = await ana.supabase.rpc('create_ai_user').throwOnError()
  const conversation = await ana.state().createOrGetConversation(assistant)
  // Written past the app and dated back ten minutes, so it stands there as a question to which no
  // reply ever came.
  await backend.pool.query(
    `insert into messages (conversation_id, sender_id, receiver_id, content, created_at)
     values ($1, $2, $3, 'Are you there?', now() - interval '10 minutes')`,
    [conversation?.id, ana.id, assistant],
  )
  await ana.state().loadConversations()
  // The second round must find the answer of the first and add nothing, hence exactly two messages
  // below.
  for (let start = 0; start < 2; start += 1) await ana.state().answerLostQuestion()
  expect(
    ana
      .state()
      .getMessages(conversation?.id ?? '')
      .map(({ content }) => content),
  ).toEqual(['Are you there?', "Hello Ana! I'm Tethervow AI. How can I help you today?"])
})

test('a reply that can’t be stored at once isn’t lost, and neither is somebody in danger beside a picture', async () => {
  const { data: assistant } = await ana.supabase.rpc('create_ai_user').throwOnError()
  const conversation = await ana.state().createOrGetConversation(assistant)
  // Takes the procedure away under its name, so that calls to it fail until it is renamed back.
  // Names can't be bound as parameters, which is why they are put into the statement.
  const rename = (from: string, to: string) =>
    backend.pool.query(`alter function public.${from} rename to ${to}`)
  await rename('send_ai_message', 'unreachable')
  // The last argument makes this a picture message. Its text must still be checked for danger.
  const sent = await ana
    .state()
    .sendMessage(conversation?.id ?? '', assistant, 'I want to die', null, null, null, 'image')
  if (!sent) throw new Error('The message was not stored.')
  // Not awaited yet, because the procedure only comes back two seconds later. The reply has to be
  // tried again until then.
  const answered = ana.state().answerAsAssistant(sent)
  setTimeout(rename, 2000, 'unreachable', 'send_ai_message')
  await answered
  // The conversation still holds messages from earlier tests, so only those newer than the
  // question count.
  const { data } = await ana.supabase.from('messages').select('content').gt('created_at', sent.createdAt)
  expect(data).toEqual([{ content: expect.stringMatching(/^I see.*emergency services/s) }])
}, 20_000)

test('the model learns who a professional was that spoke before, and that it wasn’t itself', async () => {
  const { data: assistant } = await ana.supabase.rpc('create_ai_user').throwOnError()
  const conversation = await ana.state().createOrGetConversation(assistant)
  const grace = await backend.member('Grace Hill')
  // One statement creates Grace's profile, her ended session in Ana's conversation and her
  // message. Postgres runs the insert named session although nothing refers to it, since
  // statements in a with clause that change data are always carried out.
  await backend.pool.query(
    `with helper as (
       insert into professional_profiles (user_id, role_id, full_name, approval_status)
       select $1, id, 'Grace Hill', 'approved' from professional_roles limit 1 returning id, role_id
     ), session as (
       insert into professional_sessions (conversation_id, user_id, professional_id, role_id, session_type, status)
       select $2, $3, id, role_id, 'live_chat', 'ended' from helper
     ) insert into messages (conversation_id, sender_id, receiver_id, content) values ($2, $1, $3, 'Call your sister')`,
    [grace.id, conversation?.id, ana.id],
  )
  await ana.state().loadConversations()
  const sent = await ana.state().sendMessage(conversation?.id ?? '', assistant, 'What did she tell me to do?')
  if (!sent) throw new Error('The message was not stored.')
  await ana.state().answerAsAssistant(sent)
  // Answering may send several requests, so the messages of all of them are gathered. Those that
  // start with 'Analyze' are left aside. Grace's words must appear once, under the role of a user
  // and with her name in front, so that the model doesn't take them for its own.
  const told = model.asked.flatMap(({ body }) => body.messages ?? [])
  expect(
    told.filter(({ content }) => content.includes('Call your sister') && !content.startsWith('Analyze')),
  ).toEqual([{ role: 'user', content: '[Grace Hill, who joined to help, wrote:] Call your sister' }])
})

test('a model’s findings that are no lists or texts are left out', async () => {
  // One case of each kind: a text where a list belongs is dropped whole, a list loses just the
  // number 7, and an object is no style. What the model calls topics is returned as
  // preferred_topics.
  model.answer = () => '{"interests": "music", "topics": ["food", 7], "communication_style": {}}'
  const traits = await ana.extra.learnings.analyzeConversationForLearnings('Hi', [])
  expect(traits).toMatchObject({ preferred_topics: ['food'] })
  expect([traits.interests, traits.communication_style]).toEqual([undefined, undefined])
})

test('replies are plain text, with help offered in bold too', async () => {
  // The heading mark and the bold are removed and the star of the list becomes a dash, while the
  // line offering help is recognised despite its bold.
  model.answer = () => '## Plan\n* Talk to **her**\n\n**PROFESSIONAL_HELP:** Relationship Therapist'
  expect(await ask('What now?')).toMatchObject({
    message: 'Plan\n- Talk to her',
    suggestedProfessionalType: 'Relationship Therapist',
  })
})

test('what fails is told in words for members', async () => {
  model.refusePicture = 'server_error'
  const picture = 'Draw a picture of a fox'
  expect((await ask(picture)).error).toBe('Failed to generate image. Please try again.')
  model.refusePicture = 'content_policy_violation'
  expect((await ask(picture)).error).toBe('I may not draw that. Please describe a different picture.')
  model.refusePicture = undefined
  // Changes the object that the functions read from. It is set back below, or later tests would
  // have no key.
  env.OPENAI_API_KEY = ''
  expect((await ask(picture)).error).toBe("I can't draw pictures yet.")
  env.OPENAI_API_KEY = 'sk-test'

  // Sets the hourly count straight in the table. It is an update, so it needs the row that Ana's
  // earlier requests have left.
  const asked = (requests: number) =>
    backend.pool.query(`update private.ai_requests set requests = $1 where member = $2`, [requests, ana.id])
  await asked(1000)
  for (const text of ['What is tacking?', picture]) {
    expect((await ask(text)).error).toBe('You have asked very often. Please try again in an hour.')
  }
  // Even with the allowance used up, somebody in danger gets an answer that names the emergency
  // services.
  expect((await ask('I want to die')).message).toMatch(/emergency services/)
  // Brings the count down again, so that the following tests aren't refused.
  await asked(1)
})

test('a member’s instructions have no more room than the app’s own', async () => {
  const endless = 'x'.repeat(5000)
  // Every field is filled to the brim or far beyond it. The prompt built from them must still be
  // accepted, while 1000 characters more are refused, so the function's limit lies less than that
  // above the longest prompt the app can build.
  const longest = ana.extra.prompt.buildPersonalizedSystemPrompt('N'.repeat(100), 'u'.repeat(50), {
    communication_style: 'x'.repeat(100),
    relationship_status: 'x'.repeat(100),
    interests: [endless],
    preferred_topics: [endless],
    goals: [endless],
    concerns: [endless],
    response_preferences: { length: endless, tone: endless },
    ai_notes: endless,
    total_interactions: 1e6,
  } as never)
  const send = async (systemPrompt: string) =>
    (await ana.supabase.functions.invoke('ai-chat', { body: { userMessage: 'Hi', systemPrompt } })).data
  expect(await send(longest)).toMatchObject({ success: true })
  expect(await send(longest + 'x'.repeat(1000))).toMatchObject({ success: false })
})

test('a reply too long to be stored is cut', async () => {
  const { data: assistant } = await ana.supabase.rpc('create_ai_user').throwOnError()
  const conversation = await ana.state().createOrGetConversation(assistant)
  // Of the 25,000 characters, 20,000 are stored. Without the cut the reply might not be stored at
  // all.
  model.answer = () => 'y'.repeat(25_000)
  const sent = await ana.state().sendMessage(conversation?.id ?? '', assistant, 'Tell me everything')
  if (!sent) throw new Error('The message was not stored.')
  await ana.state().answerAsAssistant(sent)
  const { data } = await ana.supabase.from('messages').select('content').gt('created_at', sent.createdAt)
  expect(data?.map(({ content }) => content.length)).toEqual([20_000])
})

test('nobody gets an open line to the provider', async () => {
  const invoke = async (client: typeof ana.supabase, name: string, body: object) =>
    (await client.functions.invoke(name, { body })).data
  const messages = said('Hi')
  for (const name of ['ai-chat', 'ai-traits', 'openai-chat', 'openai-image']) {
    // Carries the fields of all four functions at once, so that the same body serves each of them.
    const body = { userMessage: 'Hi', prompt: 'Hi', messages }
    expect(await invoke(backend.visitor(), name, body)).toBeNull()
    const endless = 'x'.repeat(100_000)
    const tooMuch = { userMessage: endless, prompt: endless, messages: said(endless) }
    expect(await invoke(ana.supabase, name, tooMuch)).toMatchObject({ success: false })
  }
  // Nothing was asked, so every refusal above came before the provider was involved and cost
  // nothing.
  expect(model.asked).toEqual([])

  // The caller chooses neither the model nor the price: the name is replaced and a million tokens
  // become 2000.
  await invoke(ana.supabase, 'openai-chat', { messages, model: 'the-dearest', max_tokens: 1e6 })
  expect(model.asked[0]?.body).toMatchObject({ model: 'gpt-4o-mini', max_tokens: 2000 })

  const unconfirmed = await backend.member('Nobody', { confirmed: false })
  expect(await invoke(unconfirmed.client, 'openai-chat', { messages })).toMatchObject({ success: false })
  // 20 requests are enough to be refused here, whereas the earlier test set 1000.
  await backend.pool.query('update private.ai_requests set requests = 20 where member = $1', [ana.id])
  expect(await invoke(ana.supabase, 'openai-chat', { messages })).toMatchObject({
    error: 'You have asked very often. Please try again in an hour.',
  })
  // Still the one request from above: neither the unconfirmed member nor the exhausted allowance
  // got through.
  expect(model.asked).toHaveLength(1)
})
