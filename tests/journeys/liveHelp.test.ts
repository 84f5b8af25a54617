/*
 * Plays live help from the member's and the professional's side in several browser pages at once,
 * over one running product and its database. Each test makes its own people, writes a conversation
 * with the assistant straight into the tables, and then either clicks through the pages or moves
 * rows and times by SQL to bring on what would take minutes. The database is not emptied between
 * the tests, so therapists of earlier ones are still there in later ones. Pages are opened and
 * seen to be ready before the change they have to notice.
 */
import type { Page } from 'playwright-core'
import { answer, forgive, type Journeys, openProduct, type Person, press, seriousProblems } from './browser'

let product: Journeys
beforeAll(async () => {
  product = await openProduct()
})
afterAll(() => product.close())

/**
 * Takes the values one by one and passes them on as the list behind $1, $2 and so on.
 */
const query = async (sql: string, ...values: unknown[]) => (await product.pool.query(sql, values)).rows

/** An approved therapist who says that they are online. */
async function addTherapist(name: string, rating: number) {
  const person = await product.addMember(name)
  // One statement makes both rows: the id of the new profile feeds the status row. Were there no
  // role of that name, the select would be empty and neither row would be made, without an error.
  await query(
    `with made as (
       insert into professional_profiles (user_id, role_id, full_name, approval_status, rating_average)
       select $1, id, $2, 'approved', $3 from professional_roles where name = 'Relationship Therapist' returning id
     ) insert into professional_status (professional_id, status) select id, 'online' from made`,
    person.id,
    name,
    rating,
  )
  return person
}

/** The member's conversation with the assistant, in which they have written already. */
async function openAssistant(member: Person) {
  const [{ id }] = await query(
    `insert into conversations (participant_ids) values (array[$1, private.assistant_id()]) returning id`,
    member.id,
  )
  await query(
    `insert into messages (conversation_id, sender_id, receiver_id, content)
     select $1, $2, private.assistant_id(), 'My partner left me and I feel ' || how from unnest($3::text[]) how`,
    id,
    member.id,
    ['alone', 'tired', 'angry', 'ashamed', 'lost'],
  )
  // A path that can be opened as it is. Where a test needs the bare id for SQL, it takes the part
  // after the last slash.
  return `/messages/${id}`
}

const write = async (page: Page, text: string) => {
  // Without exact, the label would also match longer ones that contain the word in any case, such
  // as "Delete message".
  await page.getByLabel('Message', { exact: true }).fill(text)
  await page.keyboard.press('Enter')
}

test('a member asks for a person, talks with them, and says how it was', async () => {
  const [mia, ann, bob] = [
    await product.addMember('Mia Berg'),
    await addTherapist('Ann Cole', 4.9),
    await addTherapist('Bob Dahl', 4.1),
  ]
  const chat = await openAssistant(mia)
  const [anns, bobs] = await Promise.all([
    product.openPhone(ann, '/professional/session-requests'),
    product.openDesktop(bob, '/professional/session-requests'),
  ])
  // Both lists have to be seen empty before Mia asks, so that the request arrives in pages that
  // are already open and is not simply there when they load.
  await anns.getByText('No Pending Requests').waitFor()
  await bobs.getByText('No Pending Requests').waitFor()

  let hers = await product.openPhone(mia, chat)
  await press(hers, 'Live Help')
  // Ann has 4.9 against Bob's 4.1, and she is the one Mia is expected to see first.
  await hers.getByText('Ann Cole').waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  await hers.getByRole('checkbox', { name: /I consent to this service/ }).click()
  await press(hers, 'Send Request')
  await answer(hers, 'Request Sent', 'OK')
  await hers.getByText('Pending', { exact: true }).waitFor()

  // Ann can't, so Bob is asked.
  await anns.getByText('My partner left me and I feel lost').waitFor()
  await press(anns, 'Decline')
  await answer(anns, 'Decline Session', 'Decline')
  await anns.getByText('No Pending Requests').waitFor()
  // Bob has something to accept once Ann has declined, so her steps have to come before his.
  await press(bobs, 'Accept')
  await answer(bobs, 'Session Accepted', 'OK')
  // He sees the beginning of the talk, "alone", and not just its latest message.
  await bobs.getByText('My partner left me and I feel alone').waitFor()
  await write(bobs, 'Hello Mia, I am here')
  // A text may stand on the page more than once, and a Playwright locator that matches several
  // elements throws when it is waited for. Taking the last avoids that.
  await hers.getByText('Hello Mia, I am here').last().waitFor()

  // Closing the context throws away whatever the page held in memory. The new page starts from the
  // list of conversations and has to find the running session from what is stored.
  await hers.context().close()
  hers = await product.openPhone(mia, '/messages')
  await hers.getByRole('button', { name: /^Tethervow AI/ }).click()
  await hers.getByText('Hello Mia, I am here').last().waitFor()
  await write(hers, 'Thank you, what do you think?')
  await bobs.getByRole('main').getByText('Thank you, what do you think?').last().waitFor()

  // What she takes back is gone for him as well.
  await hers.getByRole('button', { name: 'Delete message' }).last().focus()
  await hers.keyboard.press('Enter')
  await answer(hers, 'Delete Message', 'Delete for me')
  await bobs.getByRole('main').getByText('Thank you, what do you think?').waitFor({ state: 'detached' })

  await hers.getByText('Verified professional has joined the conversation').click()
  await press(hers, 'End Session')
  await answer(hers, 'End Session', 'End Session')
  await answer(hers, 'Session Ended', 'OK')
  const review = hers.getByRole('dialog', { name: 'Rate Your Session' })
  await review.getByRole('radio', { name: /^5 of 5/ }).click()
  await review.getByLabel('Share your experience (optional)').fill('He listened')
  expect(await seriousProblems(hers)).toEqual([])
  await press(hers, 'Submit Review')
  await answer(hers, 'Thank You!', 'OK')
  await hers.getByText('⭐ Rate Session').waitFor({ state: 'detached' })
  // His words stay his.
  await hers.getByRole('main').getByText('Bob Dahl', { exact: true }).waitFor()
  await hers.getByRole('button', { name: 'Live Help' }).waitFor()
  // The assistant left the talking to Bob.
  const said = await query(
    'select content from messages where sender_id = private.assistant_id() order by created_at',
  )
  // Twelve characters are enough to tell the messages apart, and the space after "Great news!" is
  // the twelfth. A fourth entry would mean that the assistant had answered Mia's question to Bob.
  expect(said.map(({ content }) => content.slice(0, 12))).toEqual([
    'The previous',
    'Great news! ',
    'Your session',
  ])

  // The cast to float matters because pg hands over numeric values as strings, which would not
  // equal the number 5.
  const rating = () =>
    query(
      'select rating_average::float as average, rating_count as count from professional_profiles where user_id = $1',
      bob.id,
    )
  // A review that waits for approval doesn't count yet. Once it is approved, Mia's five stars
  // alone make the average 5 and replace the 4.1 that Bob was given at the start.
  expect((await rating())[0].count).toBe(0)
  await query(`update professional_reviews set moderation_status = 'approved'`)
  expect(await rating()).toEqual([{ average: 5, count: 1 }])
})

test('somebody in danger is offered whoever is free, and told at once when nobody is', async () => {
  const [ida, kim] = [await product.addMember('Ida Falk'), await addTherapist('Kim Vale', 5)]
  // Has no where clause on purpose of the scene: therapists whom the test before left online must
  // go offline too, or somebody would be free.
  await query(`update professional_status set status = 'offline'`)
  const page = await product.openPhone(ida, await openAssistant(ida))
  // Both this and the silenced console have to be in place before the message is written, since
  // the error comes in answer to it.
  forgive(page, /ai-chat function error/)
  const log = jest.spyOn(console, 'error').mockImplementation()
  await write(page, 'I want to die')
  const offer = page.getByRole('dialog', { name: "We're Here to Help" })
  await offer.getByText(/^Nobody is free right now/).waitFor()
  // count() looks once and doesn't wait, so it comes after the wait for the text that shows the
  // offer has settled.
  expect(await offer.getByText('Available now').count()).toBe(0)
  expect(await seriousProblems(page)).toEqual([])
  await press(page, 'Yes, Connect Me')
  const request = page.getByRole('dialog', { name: 'Request Live Professional Help' })
  await request.getByText('Nobody is free right now').waitFor()
  await request
    .getByText(/emergency services/)
    .first()
    .waitFor()
  await press(page, 'Close')

  // There is no counselor, but a therapist.
  await query(
    `update professional_status set status = 'online', status_override = true
    where professional_id = (select id from professional_profiles where user_id = $1)`,
    kim.id,
  )
  await press(page, 'Live Help')
  // The role is already checked when the dialog opens, without a click from Ida. Kim is the one
  // professional put back online, so the choice has to follow from who is free.
  await request.getByRole('radio', { name: /Relationship Therapist/, checked: true }).waitFor()
  await request.getByText('Kim Vale').waitFor()
  await request.getByText('Available now').waitFor()
  // The dialog brings along what she wrote to the assistant.
  await request.getByText('I want to die').waitFor()
  log.mockRestore()
})

test('a session in which nothing is said ends by itself', async () => {
  const [otto, cat] = [await product.addMember('Otto Lind'), await addTherapist('Cat Moss', 5)]
  const chat = await openAssistant(otto)
  // The session is written as active, joined six minutes ago, which spares the test the request
  // and its acceptance.
  await query(
    `insert into professional_sessions (conversation_id, user_id, professional_id, role_id, session_type, status,
       professional_joined_at, ai_observer_mode)
     select $1, $2, id, role_id, 'live_chat', 'active', now() - interval '6 minutes', true
     from professional_profiles where user_id = $3`,
    chat.split('/').at(-1),
    otto.id,
    cat.id,
  )
  // Both pages are open and show the running session before any time is moved, so that they see it
  // end and don't load it as ended.
  const [his, hers] = [await product.openPhone(otto, chat), await product.openPhone(cat, chat)]
  await his.getByText('Cat Moss • Relationship Therapist').waitFor()
  await hers.getByText('My partner left me and I feel lost').waitFor()
  // The silence is made by moving times back: the last message by five minutes here, the start of
  // the session by six below. Nobody has to wait.
  await query(
    `update conversations set last_message_at = now() - interval '5 minutes' where id = $1`,
    chat.split('/').at(-1),
  )
  await query(
    `update professional_sessions set created_at = created_at - interval '6 minutes' where status = 'active'`,
  )
  // Calls the database function directly, so the test doesn't depend on when a schedule would run
  // it.
  await query('select private.watch_live_sessions()')
  // The optional parts let either wording pass, such as "The session ended due to inactivity" and
  // "The previous session has ended due to inactivity".
  await his
    .getByText(/The (previous )?session (has )?ended due to inactivity/)
    .last()
    .waitFor()
  await his.getByText('Rate Your Session').waitFor()
  await hers.getByText('This session has ended').waitFor()
})

test('a professional whose connection was lost when the session ended is told when it is back', async () => {
  const [una, max] = [await product.addMember('Una Berg'), await addTherapist('Max Ford', 5)]
  const conversation = (await openAssistant(una)).split('/').at(-1)
  await query(
    `insert into professional_sessions (conversation_id, user_id, professional_id, role_id, session_type, status,
       professional_joined_at)
     select $1, $2, id, role_id, 'live_chat', 'active', now() from professional_profiles where user_id = $3`,
    conversation,
    una.id,
    max.id,
  )
  // Opened without the conversation first, because a route catches just those sockets that are
  // made after it is set. The goto below then loads the chat with the route in place.
  const page = await product.openPhone(max)
  let hears = false
  const connections: { close(): unknown }[] = []
  await page.routeWebSocket(/realtime/, socket => {
    connections.push(socket)
    // Handling the server's messages here stops Playwright from passing them on by itself, so they
    // are dropped while hears is false. What the page sends still reaches the server, which sees a
    // connection in order.
    socket.connectToServer().onMessage(message => {
      if (hears) socket.send(message)
    })
  })
  await page.goto(`/messages/${conversation}`)
  await page.getByText('My partner left me and I feel lost').waitFor()
  await query(`update professional_sessions set status = 'ended' where conversation_id = $1`, conversation)
  // Has to come before the sockets are closed, or the connection that replaces them could be deaf
  // as well.
  hears = true
  for (const connection of connections) connection.close()
  // The news of the ending was dropped on the old connection. The text can therefore appear just
  // if the page catches up after it has connected again.
  await page.getByText('This session has ended').waitFor()
})

test('a member is asked before a request that nobody takes goes to somebody else', async () => {
  const [pia, eve, fay] = [
    await product.addMember('Pia Holm'),
    await addTherapist('Eve Nord', 5),
    await addTherapist('Fay Oak', 5),
  ]
  // An upsert, as Fay may have a status row already. Her last activity is set to now along with
  // it.
  await query(
    `insert into user_status (user_id, status_type) values ($1, 'online')
     on conflict (user_id) do update set status_type = 'online', last_active_at = now()`,
    fay.id,
  )
  await query(
    `insert into escalation_rules (name, trigger_type, timeout_seconds) values ('Ask', 'timeout', 300)`,
  )
  const chat = await openAssistant(pia)
  await query(
    `insert into professional_sessions (conversation_id, user_id, professional_id, role_id, session_type, status)
     select $1, $2, id, role_id, 'live_chat', 'pending_acceptance' from professional_profiles where user_id = $3`,
    chat.split('/').at(-1),
    pia.id,
    eve.id,
  )
  const hers = await product.openPhone(pia, chat)
  await hers.getByText('Eve Nord • Relationship Therapist').waitFor()
  // Five minutes are the 300 seconds of the rule above. The watcher runs in a later statement, so
  // by then the request is a moment older than the limit.
  await query(
    `update professional_sessions set created_at = now() - interval '5 minutes' where user_id = $1`,
    pia.id,
  )
  await query('select private.watch_live_sessions()')
  await hers.getByRole('button', { name: 'Keep Waiting' }).waitFor()
  expect(await seriousProblems(hers)).toEqual([])
  await press(hers, 'Ask Another')
  // The lookahead refuses a line that starts with Eve: "Fay Oak • Relationship Therapist" matches,
  // "Eve Nord • Relationship Therapist" doesn't. No name is demanded, because therapists of
  // earlier tests may be chosen too.
  await hers.getByText(/^(?!Eve).* • Relationship Therapist/).waitFor()
  await hers.getByText('Pending', { exact: true }).waitFor()
  await hers.getByRole('button', { name: 'Keep Waiting' }).waitFor({ state: 'detached' })
})
