/*
 * Writes sample conversations between Robin and other members. Each conversation is inserted
 * first, and its id then ties the messages to it. Times and read marks are both derived from a
 * message's distance to the newest one.
 */
import type { Name } from './people'
import type { Samples } from './samples'

interface Conversation {
  with: Name
  /** When the newest message was written. */
  ago: string
  /**
   * Oldest first; the times rely on this order.
   */
  messages: [from: Name, text: string][]
  /** How many of the newest Robin hasn't read. */
  unread: number
}

const conversations: Conversation[] = [
  {
    with: 'noa',
    ago: '12 minutes',
    unread: 1,
    messages: [
      ['noa', 'Did you call the place with the garden?'],
      ['robin', 'Yes! They have the second Saturday in June.'],
      ['noa', 'That is the one I wanted 😍'],
      ['robin', 'I know. You circled it on the calendar. Twice.'],
      ['noa', 'How many people fit?'],
      ['robin', 'Eighty. Ninety, if your uncle does not dance.'],
      ['noa', 'He will dance. Buying bread on the way home, need anything?'],
    ],
  },
  {
    with: 'grace',
    ago: '1 day',
    unread: 0,
    messages: [
      ['grace', 'Congratulations!! I want to hear everything.'],
      ['robin', 'Dinner on Thursday? Noa tells it better.'],
      ['grace', 'I will bring dessert.'],
    ],
  },
]

export async function addMessages({ sql, idOf }: Samples) {
  for (const { with: other, ago, messages, unread } of conversations) {
    // The outer list holds the parameters, the inner one is a single parameter with both ids.
    const { rows } = await sql(
      'insert into public.conversations (participant_ids) values ($1) returning id',
      [[idOf[other], idOf.robin]],
    )
    for (const [index, [from, text]] of messages.entries()) {
      // How many newer messages follow. Of Noa's seven, the first has 6, so it is 12 + 6 × 2 = 24
      // minutes old; the last has 0 and, with `unread` at 1, is the only one not read.
      const before = messages.length - 1 - index
      await sql(
        `insert into public.messages (conversation_id, sender_id, receiver_id, content, read, created_at)
         values ($1, $2, $3, $4, $5, now() - $6::interval - $7 * interval '2 minutes')`,
        [
          rows[0].id,
          idOf[from],
          from === 'robin' ? idOf[other] : idOf.robin,
          text,
          before >= unread,
          ago,
          before,
        ],
      )
    }
  }
}
