import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let viewer: Member
beforeAll(async () => {
  backend = await startTestBackend()
  viewer = await backend.member('Vera Viewer')
})
afterAll(() => backend.stop())

let lastNumber = 2_125_550_100

async function person(name: string, privacy: object | null = null) {
  const member = await backend.member(name)
  const phone = `+1${lastNumber++}`
  const username = name.toLowerCase().replace(' ', '_')
  await backend.pool.query('update users set phone_number = $2, username = $3 where id = $1', [
    member.id,
    phone,
    username,
  ])
  await backend.pool.query('update user_settings set privacy_settings = $2 where user_id = $1', [
    member.id,
    privacy,
  ])
  return { ...member, phone, username }
}

async function search(search_query: string, who = viewer) {
  const { data, error } = await who.client.rpc('search_users', { search_query })
  if (error) throw error
  return data as Record<string, unknown>[]
}

const names = async (text: string, who = viewer) => (await search(text, who)).map(hit => hit.full_name)

const register = (who: Member, name: string, phone: string) =>
  who.client.rpc('register_relationship', { name, phone, relationship_type: 'married' })

test('finds members by name, username and number, and matches what was typed literally', async () => {
  const mara = await person('Mara Lindqvist')
  await person('Tamara Holm')
  await person('Mar%a 100')
  expect(await names('mara')).toEqual(['Mara Lindqvist', 'Tamara Holm'])
  expect(await names('lindq')).toEqual(['Mara Lindqvist'])
  expect(await names('li')).toEqual(['Mara Lindqvist'])
  expect(await names('mara_l')).toEqual(['Mara Lindqvist'])
  expect(await names(mara.phone)).toEqual(['Mara Lindqvist'])
  expect(await names('r%a')).toEqual(['Mar%a 100'])
  expect(await names('  ')).toEqual([])
  expect((await backend.visitor().rpc('search_users', { search_query: 'mara' })).error?.code).toBe('42501')
})

test('finds names without the accents that nobody types, and with them', async () => {
  await person('Zoë Ångström')
  await person('Søren Đặng')
  for (const text of ['zoe ang', 'Zoë', 'ANGSTROM', 'ångst', 'an']) {
    expect(await names(text)).toContain('Zoë Ångström')
  }
  expect(await names('soren dang')).toEqual(['Søren Đặng'])
})

test('one answer holds the relationship of each hit, and partners without an account', async () => {
  const [ida, jon] = [await person('Ida Berg'), await person('Jon Dahl')]
  await register(ida, 'Absent Partner', '+12125557777')
  await register(ida, 'Jon', jon.phone)
  const { data } = await jon.client.from('relationship_requests').select().eq('to_user_id', jon.id)
  await jon.client.rpc('accept_relationship_request', { request: data?.[0].id })

  expect(await search('ida berg')).toMatchObject([
    {
      id: ida.id,
      email: null,
      phone_number: ida.phone,
      relationship_type: 'married',
      relationship_status: 'verified',
      partner_name: 'Jon',
      partner_user_id: jon.id,
    },
  ])
  const absent = {
    id: null,
    full_name: 'Absent Partner',
    phone_number: '+12125557777',
    relationship_status: 'pending',
    partner_name: 'Ida Berg',
    partner_user_id: ida.id,
  }
  expect(await search('absent')).toMatchObject([absent])
  expect(await search('5557777')).toMatchObject([absent])
})

test('members choose who finds them, by what, and who sees their relationship', async () => {
  const hidden = await person('Olga Hidden', { searchVisibility: false })
  const unlisted = await person('Olga Unlisted', { allowSearchByPhone: false })
  const discreet = await person('Olga Discreet', { profileVisibility: 'private' })
  const careful = await person('Olga Careful', { profileVisibility: 'verified-only' })
  for (const [index, one] of [hidden, discreet, careful].entries())
    await register(one, `Olgas Partner ${index}`, `+1212555888${index}`)

  expect(await names('olga')).toEqual(['Olga Careful', 'Olga Discreet', 'Olga Unlisted'])
  expect(await names(unlisted.phone)).toEqual([])
  expect((await search('olga unlisted'))[0]?.phone_number).toBeNull()

  const seen = async (who: Member, whose: Member) => {
    const card = await who.client.rpc('get_member_relationship', { member: whose.id })
    const [hit] = await search(whose.name, who)
    expect(card.data?.[0]?.status ?? null).toBe(hit?.relationship_status)
    return hit?.relationship_status
  }
  expect(await seen(viewer, careful)).toBeNull()
  expect(await seen(discreet, discreet)).toBe('pending')
  const proven = await backend.member('Petra Proven')
  await backend.pool.query('update users set phone_verified = true where id = $1', [proven.id])
  expect(await seen(proven, careful)).toBe('pending')
  expect(await seen(proven, discreet)).toBeNull()
  expect(await names('olgas partner', proven)).toEqual(['Olgas Partner 2'])
})

test('whom a member blocked finds neither them nor their relationship', async () => {
  const [uma, pest] = [await person('Uma Quiet'), await person('Pest')]
  await register(uma, 'Umas Partner', '+12125559090')
  await uma.client.from('blocked_users').insert({ blocker_id: uma.id, blocked_id: pest.id })
  expect(await names('uma')).toEqual(['Uma Quiet', 'Umas Partner'])
  expect(await names('uma', pest)).toEqual([])
  expect((await pest.client.rpc('get_member_relationship', { member: uma.id })).data).toEqual([])
  expect((await pest.client.rpc('get_profile', { member: uma.id })).data).toEqual([])
  expect(await names('pest', uma)).toEqual(['Pest'])
})

test('a profile counts what its viewer may see', async () => {
  const [ivo, fan] = [await person('Ivo Kask'), await person('Fan')]
  await fan.client.from('follows').insert({ follower_id: fan.id, following_id: ivo.id })
  for (const status of ['approved', 'pending']) {
    const post = [ivo.id, status]
    await backend.pool.query(`insert into posts (user_id, moderation_status) values ($1, $2)`, post)
  }
  const profile = async (who: Member) => (await who.client.rpc('get_profile', { member: ivo.id })).data?.[0]
  expect(await profile(fan)).toMatchObject({
    full_name: 'Ivo Kask',
    post_count: 1,
    follower_count: 1,
    following_count: 0,
  })
  expect(await profile(ivo)).toMatchObject({ post_count: 2 })
})
