/*
 * Adds a sticker pack with its stickers, then a handful of stories with the people who have seen
 * them. Pictures are stored through `file` before the row that shows them is inserted. Times are
 * written as ages, which the database subtracts from its own clock.
 */
import type { Name } from './people'
import type { Samples } from './samples'

/**
 * Each name is used three times: in the file name `sticker-heart.svg`, as the title 'Heart'
 * through `initcap`, and by its place here as the display order, from 0.
 */
const stickers = ['heart', 'rings', 'star', 'coffee', 'cloud', 'kiss']

interface Story {
  by: Name
  /**
   * Has to be text that Postgres can cast to an interval, and below 24 hours, or the story has
   * expired when it is added.
   */
  ago: string
  text?: string
  style?: string
  effect?: string
  color?: string
  picture?: string
  seenBy?: Name[]
}

const stories: Story[] = [
  { by: 'amara', ago: '2 hours', picture: 'coffee.svg', text: 'Round two ☕', seenBy: ['mateo', 'grace'] },
  { by: 'tomas', ago: '5 hours', picture: 'mountains.svg' },
  {
    by: 'noa',
    ago: '3 hours',
    text: 'Same evening.\nSame question.',
    style: 'elegant',
    effect: 'white-bg',
    color: '#9C27B0',
  },
  { by: 'felix', ago: '7 hours', text: 'Who has our forks?', style: 'typewriter', color: '#009688' },
]

/** A pack of stickers, and stories that everybody may see for the installation's first day. */
export async function addStories({ sql, idOf, file }: Samples) {
  // The icon is the heart drawing, stored under a name of its own, so that the pack and the heart
  // sticker don't share one file.
  const { rows } = await sql(
    `insert into public.sticker_packs (name, description, icon_url, is_featured, created_by)
     values ('Two of us', 'Small words for great feelings', $1, true, $2) returning id`,
    [await file('sticker-heart.svg', 'robin', 'sticker-pack.svg'), idOf.robin],
  )
  for (const [place, name] of stickers.entries()) {
    await sql(
      'insert into public.stickers (pack_id, name, image_url, display_order) values ($1, initcap($2), $3, $4)',
      [rows[0].id, name, await file(`sticker-${name}.svg`, 'robin'), place],
    )
  }

  for (const { by, ago, text, style, effect, color, picture, seenBy = [] } of stories) {
    // What everybody may see can lie where everybody can open it.
    const address = picture && (await file(picture, by, `story-${picture}`))
    // The expiry counts from the pretended creation: a story from '7 hours' ago has 17 hours left.
    // `media_path` takes what follows `/public/` in the address, so bucket and path remain without
    // the host. A story without a picture leaves `address` undefined, which `pg` sends as null.
    const { rows: told } = await sql(
      `insert into public.statuses (user_id, content_type, text_content, media_path, privacy_level, background_color,
         text_style, text_effect, text_position_y, created_at, expires_at)
       values ($1, $2, $3, $4, 'public', $5, $6, $7, $8, now() - $9::interval, now() + interval '24 hours' - $9::interval)
       returning id`,
      [
        idOf[by],
        picture ? 'image' : 'text',
        text,
        address?.replace(/^.*\/public\//, ''),
        color,
        style ?? 'classic',
        effect ?? 'default',
        picture ? 0.68 : 0.5,
        ago,
      ],
    )
    // A story without `seenBy` passes an empty array, which `unnest` turns into no rows.
    await sql('insert into public.status_views (status_id, viewer_id) select $1, unnest($2::uuid[])', [
      told[0].id,
      seenBy.map(name => idOf[name]),
    ])
  }
}
