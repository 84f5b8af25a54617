import { type Member, startTestBackend, type TestBackend } from '../backend'
import { type LanguageModel, startLanguageModel } from '../languageModel'

let model: LanguageModel
let backend: TestBackend
let root: Member

beforeAll(async () => {
  model = await startLanguageModel()
  backend = await startTestBackend({ functionEnv: { OPENAI_URL: model.url, OPENAI_API_KEY: 'sk-test' } })
  root = await backend.staff('super_admin')
  jest.spyOn(console, 'error').mockImplementation()
})
beforeEach(() => {
  model.asked.length = 0
  model.answer = () => 'I see.'
})
afterAll(async () => {
  await backend.stop()
  await model.stop()
})

/**
 * Gives the function's body on success and the HTTP status when the call failed, so a test
 * compares with either an object or a number such as 403.
 */
const call = async (who: Member, name: string, body: object) => {
  const { data, error } = await who.client.functions.invoke(name, { body })
  return data ?? (error.context as Response).status
}
const save = (who: Member, prompt: string, rollout_percent: number) =>
  who.client.from('ai_prompt_versions').insert({ prompt, rollout_percent })
/** What the model is told first. */
const toldTo = async (who: Member) => {
  await call(who, 'ai-chat', { userMessage: 'Hello', conversationHistory: [], systemPrompt: 'Own' })
  return model.asked.at(-1)?.body.messages?.[0]?.content
}

test('members get the newest version whose share includes them, always the same', async () => {
  const members = await Promise.all(
    Array.from({ length: 12 }, (_, index) => backend.member(`Member ${index}`)),
  )
  const [first] = members as [Member]
  expect(await toldTo(first)).toBe('Own')
  await save(root, 'For all', 100)
  await save(root, 'For half', 50)
  await save(root, 'For nobody', 0)
  // Asks the database procedure directly, which spares a request to the model for each of the
  // twelve members.
  const told = async () =>
    Promise.all(
      members.map(
        async ({ id }) => (await backend.service().rpc('get_assistant_prompt', { member: id })).data,
      ),
    )
  const now = await told()
  // Going from the newest version back, the one with a share of 0 takes nobody, the one with 50
  // takes some members, and the rest fall through to the one with 100.
  expect(new Set(now)).toEqual(new Set(['For all', 'For half']))
  expect(await told()).toEqual(now)
  expect(await toldTo(first)).toBe(now[0])
  // A saved version goes first, and the prompt sent by the app moves to second place instead of
  // being dropped.
  expect(model.asked.at(-1)?.body.messages?.[1]?.content).toBe('Own')
})

test('a suggestion is made from numbers alone, and decided once', async () => {
  const ana = await backend.member('Ana')
  model.answer = () => 'Be brief.\nWHY:\nMembers like short replies.'
  expect(await call(ana, 'ai-suggest-prompts', {})).toBe(403)
  expect(await call(root, 'ai-suggest-prompts', {})).toEqual({ success: true })
  // The newest version counts as the current prompt here, even with a share of 0.
  expect(model.asked.at(-1)?.body.messages?.[1]?.content).toBe(
    'Good ratings: 0\nBad ratings: 0\n\nCurrent prompt:\nFor nobody',
  )
  const { data } = await root.client.from('ai_prompt_suggestions').select()
  expect(data).toMatchObject([
    {
      suggested_prompt: 'Be brief.',
      rationale: 'Members like short replies.',
      stats: { good: 0, bad: 0 },
      status: 'pending',
    },
  ])

  const approve = (who: Member) =>
    who.client.rpc('review_prompt_suggestion', { suggestion: data?.[0].id, approve: true, rollout: 30 })
  expect((await approve(await backend.staff('admin'))).error?.code).toBe('42501')
  // Both approvals run at once and one must lose. Sorting puts undefined, the success, last
  // whichever of them wins.
  const answers = await Promise.all([approve(root), approve(root)])
  expect(answers.map(({ error }) => error?.message).sort()).toEqual([
    'This suggestion has already been decided.',
    undefined,
  ])
  const { data: versions } = await root.client.from('ai_prompt_versions').select().eq('prompt', 'Be brief.')
  expect(versions).toMatchObject([{ rollout_percent: 30, created_by: root.id }])
})

test('a key is tried without being stored, by super admins only', async () => {
  const test = { messages: [{ role: 'user', content: 'Say: OK' }], temperature: 0, max_tokens: 10 }
  expect(await call(root, 'openai-chat', { ...test, key: 'sk-new' })).toMatchObject({ success: true })
  expect(await call(root, 'openai-chat', test)).toMatchObject({ success: true })
  expect(model.asked.map(({ key }) => key)).toEqual(['Bearer sk-new', 'Bearer sk-test'])
  // Calls made earlier in the run are forgotten, so the check below concerns the broken key alone.
  jest.mocked(console.error).mockClear()
  // A line break can't be part of an HTTP header, so this key never reaches the model, as the
  // count at the end confirms.
  const broken = await call(root, 'openai-chat', { ...test, key: 'sk-1\nsk-2' })
  expect(broken).toEqual({ success: false, error: 'The provider does not accept the key.' })
  expect(console.error).not.toHaveBeenCalled()
  const admin = await backend.staff('admin')
  expect(await call(admin, 'openai-chat', { ...test, key: 'sk-new' })).toMatchObject({ success: false })
  expect(model.asked).toHaveLength(2)
})
