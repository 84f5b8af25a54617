/*
 * Writes sample posts with their pictures, likes and comments. Each post is inserted after its
 * pictures are stored, since it holds their addresses, and before its likes and comments, which
 * need its id. Times are counted back from now, so the feed looks fresh whenever the samples are
 * added. Authors and readers are looked up in idOf and must exist by then.
 */
import type { Name } from './people'
import type { Samples } from './samples'

interface Post {
  by: Name
  /**
   * A Postgres interval. It must be longer than 11 minutes for each comment, or the last comments
   * would lie in the future.
   */
  ago: string
  text: string
  pictures?: string[]
  likes: Name[]
  /**
   * Pairs of author and text, oldest first.
   */
  comments?: [Name, string][]
}

const posts: Post[] = [
  {
    by: 'amara',
    ago: '50 minutes',
    text: 'Sunday ritual: his cappuccino, my flat white, one croissant and a fair fight over who gets the bigger half. ☕',
    pictures: ['coffee.svg'],
    likes: ['mateo', 'robin', 'grace', 'ivy', 'noa'],
    comments: [
      ['mateo', 'The record shows that I always lose.'],
      ['grace', 'Where is this? I need that croissant.'],
    ],
  },
  {
    by: 'noa',
    ago: '5 hours',
    text: 'We both asked on the same evening. Both said yes. 💍',
    pictures: ['rings.svg', 'sunset.svg'],
    likes: ['robin', 'amara', 'mateo', 'leila', 'yusuf', 'jonas', 'felix', 'priya', 'grace'],
    comments: [
      ['leila', 'Congratulations, you two! I am not crying, you are crying.'],
      ['felix', 'At the same time? That is the most you thing ever.'],
      ['robin', 'I still say I was first.'],
    ],
  },
  {
    by: 'tomas',
    ago: '9 hours',
    text: 'Two days, one tent, no signal. Highly recommended.',
    pictures: ['mountains.svg'],
    likes: ['ivy', 'daniel', 'jonas'],
    comments: [['ivy', 'You forgot to mention the rain.']],
  },
  {
    by: 'leila',
    ago: '1 day',
    text: 'Eleven years married today. The secret? Separate blankets.',
    likes: ['yusuf', 'amara', 'noa', 'priya', 'daniel', 'felix', 'grace', 'tomas'],
    comments: [['yusuf', 'And she still takes mine.']],
  },
  {
    by: 'felix',
    ago: '1 day 7 hours',
    text: 'We forgot the forks, so everything was finger food. Even the salad.',
    pictures: ['picnic.svg'],
    likes: ['jonas', 'priya', 'robin'],
  },
  {
    by: 'daniel',
    ago: '3 days',
    text: "First trip together and we haven't got lost once. Well, once.",
    pictures: ['city.svg'],
    likes: ['priya', 'tomas', 'leila', 'noa'],
    comments: [['priya', 'Twice.']],
  },
  {
    by: 'ivy',
    ago: '4 days',
    text: 'What do you cook when you have somebody over for the first time? Asking for a friend. The friend is me.',
    likes: ['grace', 'amara'],
    comments: [
      ['mateo', 'Anything you have cooked ten times before.'],
      ['tomas', 'Risotto. You get to stand next to each other and stir.'],
    ],
  },
]

export async function addFeed({ sql, idOf, file }: Samples) {
  for (const { by, ago, text, pictures = [], likes, comments = [] } of posts) {
    const addresses: string[] = []
    // Stored one after the other, so the addresses keep the order of the pictures.
    for (const name of pictures) addresses.push(await file(name, by))
    // A post without pictures gets an empty list and null as its media type. created_at comes back
    // because the comments' times build on it.
    const { rows } = await sql(
      `insert into public.posts (user_id, content, media_urls, media_type, moderation_status, created_at)
       values ($1, $2, $3, $4, 'approved', now() - $5::interval) returning id, created_at`,
      [idOf[by], text, addresses, addresses.length ? 'image' : null, ago],
    )
    const [post] = rows
    // unnest makes one row of each id, so a single statement adds all likes of the post; an empty
    // list would add none.
    await sql('insert into public.post_likes (post_id, user_id) select $1, unnest($2::uuid[])', [
      post.id,
      likes.map(name => idOf[name]),
    ])
    for (const [index, [author, comment]] of comments.entries()) {
      // Comments follow the post 11 minutes apart, starting with 11 rather than 0. For the post
      // from 50 minutes ago, the two comments are 39 and 28 minutes old.
      await sql(
        `insert into public.comments (post_id, user_id, content, created_at)
         values ($1, $2, $3, $4::timestamptz + $5 * interval '11 minutes')`,
        [post.id, idOf[author], comment, post.created_at, index + 1],
      )
    }
  }
}
