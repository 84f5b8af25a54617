/*
 * Looks at rights from two sides. Catalogue queries list what is granted, and the tests compare
 * the names with the exceptions written beside them. Then `fillEveryTable` supplies a row for each
 * table, and `attempt` runs real statements on it under the role and claims of different callers,
 * undoing each one. What a caller reaches is collected in `people` and compared with the caller
 * before, so those cases depend on their order. The last blocks try single rules: staff deciding
 * about themselves, and which file addresses members may store.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { decodeJwt } from 'jose'
import type pg from 'pg'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { type Column, fillEveryTable, type Table } from '../everyTable'

/**
 * Goes through everything that the database offers to clients, whatever it is called, so that a new table or
 * procedure is looked at before anybody else does. What one feature allows to whom is tried beside that feature.
 */

let backend: TestBackend
/** To whom the rows belong, and the other side of them: a partner, a receiver. */
let vera: Member
let otto: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ;[vera, otto] = [await backend.member('Vera'), await backend.member('Otto')]
})
afterAll(() => backend.stop())

/**
 * Each query has to call its column `name`, since nothing else is read from the rows.
 */
const names = async (query: string): Promise<string[]> =>
  (await backend.pool.query(query)).rows.map(({ name }) => name)

describe('what the schema offers', () => {
  // A piece of SQL that pairs each row of a query with both client roles, so that one right is
  // asked about twice.
  const CLIENTS = `unnest(array['anon', 'authenticated']) client`

  // Each case is a title, a query for things that need a reason to exist, and the names that have
  // one. Views without `security_invoker` read with their owner's rights, past the policies of the
  // tables below, hence the short list of them. `coalesce(…, '{}')` matters in these queries:
  // without options the column is null, the whole condition would be null, and the very view or
  // procedure looked for would drop out. Asked about several rights at once, `has_table_privilege`
  // says yes if one of them is held.
  test.each([
    [
      'tables without row-level security',
      `select relname as name from pg_class
       where relnamespace = 'public'::regnamespace and relkind in ('r', 'p') and not relrowsecurity`,
      [],
    ],
    [
      'views with rights of their own: each must choose its rows itself',
      `select relname as name from pg_class
       where relnamespace = 'public'::regnamespace and relkind in ('v', 'm')
         and not coalesce(reloptions, '{}') && array['security_invoker=true', 'security_invoker=on']`,
      ['accounts', 'member_addresses', 'session_professionals', 'session_details'],
    ],
    [
      'tables, procedures and policies that nobody granted: hosted projects grant nothing by themselves',
      `select relname || ' for the service role' as name from pg_class
       where relnamespace = 'public'::regnamespace and relkind in ('r', 'p', 'v', 'm')
         and not (has_table_privilege('service_role', oid, 'select')
           and (relkind in ('v', 'm') or has_table_privilege('service_role', oid, 'insert')
             and has_table_privilege('service_role', oid, 'update')
             and has_table_privilege('service_role', oid, 'delete')))
       union all
       select proname || ' for the service role' from pg_proc
       where pronamespace = 'public'::regnamespace and prorettype <> 'trigger'::regtype
         and not has_function_privilege('service_role', oid, 'execute')
       union all
       select tablename || ' for ' || client || ': ' || policyname
       from pg_policies, unnest(roles) client,
         unnest(case cmd when 'ALL' then array['SELECT', 'INSERT', 'UPDATE', 'DELETE'] else array[cmd] end) command
       where schemaname = 'public' and permissive = 'PERMISSIVE' and client in ('anon', 'authenticated')
       group by tablename, client, policyname
       having not bool_or(case command
         when 'DELETE' then has_table_privilege(client, format('public.%I', tablename), command)
         else has_any_column_privilege(client, format('public.%I', tablename), command) end)`,
      [],
    ],
    [
      'private tables within reach',
      `select distinct relname as name from pg_class, ${CLIENTS}
       where relnamespace = 'private'::regnamespace and relkind in ('r', 'v')
         and has_table_privilege(client, oid, 'select, insert, update, delete')`,
      [],
    ],
    [
      'procedures for visitors',
      `select proname as name from pg_proc
       where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute')`,
      [],
    ],
    [
      'procedures with the rights of their owner that look names up where callers can put others',
      `select proname as name from pg_proc
       where pronamespace in ('public'::regnamespace, 'private'::regnamespace) and prosecdef
         and not coalesce(proconfig, '{}') && array['search_path=""']`,
      [],
    ],
    [
      'live tables and files that ended sessions reach: each needs the restrictive policy of its neighbours',
      `select reached.name from (
         select format('%I.%I', schemaname, tablename) as name from pg_publication_tables
         where pubname = 'supabase_realtime' union select 'storage.objects'
       ) reached
       where not exists (
         select from pg_policies where format('%I.%I', schemaname, tablename) = reached.name
           and permissive = 'RESTRICTIVE' and cmd = 'ALL' and qual like '%is_session_open()%'
           and roles && array['authenticated', 'public']::name[]
       )`,
      [],
    ],
    [
      'what visitors read',
      `select c.relname || ': ' || string_agg(attname, ' ' order by attname) as name
       from pg_class c join pg_attribute on attrelid = c.oid and attnum > 0 and not attisdropped
       where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
         and has_column_privilege('anon', c.oid, attnum, 'select')
       group by c.relname order by 1`,
      [
        'comments: content created_at id like_count message_type parent_comment_id post_id sticker_id sticker_image_url updated_at user_id',
        'legal_documents: content created_at created_by display_location id is_active is_required last_updated_by slug title updated_at version',
        'posts: comment_count content created_at id like_count media_type media_urls moderation_status user_id',
        'reel_comments: content created_at id like_count message_type parent_comment_id reel_id sticker_id sticker_image_url updated_at user_id',
        'reels: caption comment_count created_at id like_count moderation_status thumbnail_url user_id video_url view_count',
        'stickers: created_at display_order id image_url is_animated name pack_id updated_at',
        'users: full_name id profile_picture',
      ],
    ],
  ])('%s', async (_what, query, allowed) => {
    // An allowed name that no longer turns up fails as well, so the lists can't keep exceptions
    // that are gone.
    expect(await names(query)).toEqual(allowed)
  })

  // Looks for columns that members may insert or update and that are timestamps or have the name
  // of a counter, such as one ending in `_count`. A line reads like `posts: moderated_at
  // updated_at`.
  test('times and counters are the backend’s to write', async () => {
    const written = await names(
      `select relname || ': ' || string_agg(attname, ' ' order by attname) as name
       from pg_class c join pg_attribute on attrelid = c.oid and attnum > 0 and not attisdropped
       where relnamespace = 'public'::regnamespace and relkind = 'r'
         and has_column_privilege('authenticated', c.oid, attnum, 'insert, update')
         and (atttypid = 'timestamptz'::regtype or attname ~ '_(count|sent|score)$|^(spend|clicks|impressions)$')
       group by relname order by 1`,
    )
    // Drops the lines of these tables. The `^` and the colon make the whole name count: `stickers:
    // …` is dropped, `status_stickers: …` would stay.
    const byAdmins =
      /^(app_settings|dating_interests|escalation_rules|face_matching_providers|legal_documents|professional_roles|sticker_packs|stickers|trigger_words|user_dating_badges|verification_service_configs):/
    // Triggers and policies stand before these.
    expect(written.filter(name => !byAdmins.test(name))).toEqual([
      'advertisements: end_date spend start_date',
      'posts: moderated_at updated_at',
      'reels: moderated_at updated_at',
      'user_status: last_active_at updated_at',
      'users: banned_at created_at',
      'verification_documents: reviewed_at',
    ])
  })

  test('every procedure that the app calls is granted to members', async () => {
    // The path is relative, so the tests have to be started from the folder that holds `src`.
    const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file =>
      /\.tsx?$/.test(file),
    )
    // Finds calls whose name is a literal in single quotes, also when it stands on the line after
    // the bracket. A name passed in a variable isn't seen.
    const called = files.flatMap(file =>
      [...readFileSync(path.join('src', file), 'utf8').matchAll(/\.rpc\(\s*'(\w+)'/g)].map(
        ([, name]) => name,
      ),
    )
    // If the pattern stopped matching, the check below would pass with nothing to compare; this
    // keeps it from doing so.
    expect(called.length).toBeGreaterThan(20)
    const granted = await names(
      `select proname as name from pg_proc
       where pronamespace = 'public'::regnamespace and has_function_privilege('authenticated', oid, 'execute')`,
    )
    expect(called.filter(name => !granted.includes(name as string))).toEqual([])
  })
})

describe('Vera’s row in every table', () => {
  let tables: Table[]
  let client: pg.PoolClient

  beforeAll(async () => {
    // One connection is held for all attempts, because `begin`, the role and `rollback` belong to
    // a connection, and `pool.query` may pick another one each time.
    client = await backend.pool.connect()
    tables = await fillEveryTable(client, vera, otto)
  })
  afterAll(() => client.release())

  /** What became of a statement that is undone at once: how many rows it reached, or the code of its error. */
  async function attempt(who: Member | undefined, statement: string, row: object): Promise<number | string> {
    // The claims come from the member's own token, so that policies see the same user and role as
    // in a request. Without a member the caller is a visitor.
    const claims = who ? decodeJwt<{ role: string }>(who.token) : { role: 'anon' }
    await client.query('begin')
    try {
      // The `true` limits both settings to the transaction. They end with the rollback; otherwise
      // the next attempt would begin with the rights of this caller.
      await client.query(`select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`, [
        claims.role,
        JSON.stringify(claims),
      ])
      return (await client.query(statement, [row])).rowCount ?? 0
    } catch (error) {
      const { code = '' } = error as pg.DatabaseError
      // Class 23 is a violated constraint, 42501 a missing right and 22023 a refused value. Other
      // errors are thrown on, so that a statement that is simply wrong doesn't pass for a refusal.
      if (/^(23|42501|22023)/.test(code)) return code
      throw error
    } finally {
      // Undoes successful writes, so the next caller meets the same rows, and also ends a failed
      // transaction, in which Postgres would accept nothing else.
      await client.query('rollback')
    }
  }

  /** What only a constraint stops has passed the rights. */
  const reaches = async (...request: Parameters<typeof attempt>) => {
    const result = await attempt(...request)
    // Policies often hide rows without an error, so 0 means not reached. For example, 1 and
    // '23505' count as reached, 0 and '42501' don't.
    return typeof result === 'number' ? result > 0 : result.startsWith('23')
  }

  // Turns the JSON in `$1` into a row with the table's own column types. The statements below
  // refer to it as `given`.
  const given = ({ name }: Table) => `jsonb_populate_record(null::${name}, $1) given`
  // Compares the key columns, so that a statement hits the one row given. A key of `a` and `b`
  // becomes `t.a = given.a and t.b = given.b`.
  const chosen = ({ columns }: Table) =>
    columns
      .filter(({ inKey }) => inKey)
      .map(({ name }) => `t.${name} = given.${name}`)
      .join(' and ')
  // Names only the columns that may be inserted, because a single one without the right would have
  // the whole statement refused. The list is joined with commas by the template. False means that
  // there is nothing to insert.
  const inserting = (table: Table) => {
    const list = table.columns.filter(({ insertable }) => insertable).map(({ name }) => name)
    return list.length > 0 && `insert into ${table.name} (${list}) select ${list} from ${given(table)}`
  }
  // One column at a time, for the same reason: a column without the right would hide that another
  // one can be written.
  const updating = (table: Table, column: Column) =>
    `update ${table.name} t set ${column.name} = given.${column.name} from ${given(table)} where ${chosen(table)}`

  // Tries column after column, since rights to read can be given for single columns. One that
  // answers is enough.
  const reads = async (who: Member | undefined, table: Table) => {
    for (const { name } of table.columns) {
      const read = `select t.${name} from ${table.name} t, ${given(table)} where ${chosen(table)}`
      if (await reaches(who, read, table.row)) return true
    }
    return false
  }

  // The insert repeats a row that is already there. Postgres checks policies before the unique
  // key, so a caller who may insert gets 23505, which `reaches` counts, and one who may not gets
  // 42501.
  const writes = async (who: Member | undefined, table: Table) => {
    const insert = inserting(table)
    const statements = [
      ...(insert ? [insert] : []),
      ...table.columns.filter(({ updatable }) => updatable).map(column => updating(table, column)),
      `delete from ${table.name} t using ${given(table)} where ${chosen(table)}`,
    ]
    for (const statement of statements) if (await reaches(who, statement, table.row)) return true
    return false
  }

  // What somebody has beyond the one named after them: a line for each area, in any order.
  test.each([
    ['visitor', '', 'legal_documents stickers', ''],
    [
      'stranger',
      'visitor',
      `comment_likes feed_changes follows post_likes presence_changes reel_comment_likes reel_likes sticker_packs user_status
       users
       warning_templates
       daily_questions dating_date_options dating_interests user_dating_badges
       professional_roles
       status_reactions status_stickers statuses
       payment_methods`,
      '',
    ],
    [
      'other side',
      'stranger',
      `advertisements conversations couple_certificates
       disputes infidelity_reports message_warnings messages relationship_requests relationships`,
      'advertisements message_warnings messages',
    ],
    [
      'moderator',
      'stranger',
      `ad_system_settings
       ad_engagements advertisement_clicks advertisement_impressions advertisements ban_appeals comments disputes
       false_relationship_reports posts professional_applications professional_profiles professional_reviews
       professional_sessions professional_status reel_comments reels relationships reported_content trigger_words
       user_restrictions`,
      `comments posts reel_comments reels trigger_words users warning_templates`,
    ],
    [
      'admin',
      'moderator',
      `face_matching_providers user_legal_acceptances verification_documents
       dating_likes dating_matches dating_photos dating_profiles dating_videos
       escalation_events escalation_rules
       ad_payment_receipts payment_submissions`,
      `face_matching_providers legal_documents sticker_packs stickers
       dating_date_options dating_interests user_dating_badges
       escalation_rules professional_roles
       ad_system_settings advertisements payment_methods`,
    ],
    [
      'super admin',
      'admin',
      'activity_logs ai_prompt_suggestions ai_prompt_versions app_settings verification_service_configs',
      'app_settings verification_service_configs',
    ],
  ])('%s (beyond %s)', async (who, before, toRead, toWrite) => {
    // Taken from the case that ran earlier. A case run by itself finds nothing here and then lists
    // all that its caller reaches.
    const known = people[before] ?? { reads: [], writes: [] }
    // Visitors have no entry in `callers`, so the member is undefined and `attempt` uses the role
    // `anon`.
    const member = await callers[who]?.()
    const found = { reads: [] as string[], writes: [] as string[] }
    for (const table of tables) {
      if (await reads(member, table)) found.reads.push(table.name)
      if (await writes(member, table)) found.writes.push(table.name)
    }
    // Keeps the full lists, not just the difference, because the next case subtracts them from its
    // own.
    people[who] = found
    const beyond = (all: string[], others: string[]) => all.filter(name => !others.includes(name)).sort()
    // Splits at any white space, so the lists above can be broken into lines by area.
    // `filter(Boolean)` makes an empty text an empty list.
    const named = (text: string) => text.split(/\s+/).filter(Boolean).sort()
    expect(beyond(found.reads, known.reads)).toEqual(named(toRead))
    expect(beyond(found.writes, known.writes)).toEqual(named(toWrite))
  })

  // Declared below the cases that use it, which works because their bodies run only after the
  // whole block has been read.
  const people: Record<string, { reads: string[]; writes: string[] }> = {}
  // Functions, because neither the backend nor Otto exists yet when this block is read, and so
  // that a member is made only once the case needs it.
  const callers: Record<string, () => Member | Promise<Member>> = {
    stranger: () => backend.member('Stranger'),
    'other side': () => otto,
    moderator: () => backend.staff('moderator'),
    admin: () => backend.staff('admin'),
    'super admin': () => backend.staff('super_admin'),
  }

  // Whoever is banned may read, appeal, report, block, end and leave. The rest of this is read by nobody else.
  test('while banned, Vera adds rows and new words only where they reach nobody', async () => {
    // The ban is written only to the database; Vera's token stays the same. What is refused below
    // is therefore refused by looking at her row, not at her claims.
    await backend.pool.query('update users set banned_at = now() where id = $1', [vera.id])
    const found: string[] = []
    for (const table of tables) {
      const insert = inserting(table)
      if (insert && (await reaches(vera, insert, table.row))) found.push(table.name)
      for (const column of table.columns.filter(
        ({ updatable, type, word }) => updatable && type === 'text' && !word,
      )) {
        // The text really changes here, whereas `writes` sets a column to the value that was
        // handed in for the row. Only new words could carry a message to others.
        const row = { ...table.row, [column.name]: 'new words' }
        if (await reaches(vera, updating(table, column), row)) found.push(`${table.name}.${column.name}`)
      }
    }
    // Lifted before the comparison, so that a failure there doesn't leave Vera banned for the next
    // test.
    await backend.pool.query('update users set banned_at = null where id = $1', [vera.id])
    // Names come in the order of `tables`, a table before its columns: `user_settings` is a new
    // row, `user_settings.time_zone` a changed text. The `replace` turns the line breaks of the
    // list into single spaces, as `join` produces them.
    expect(found.join(' ')).toBe(
      `advertisement_clicks advertisement_impressions ai_message_feedback
       anniversaries ban_appeals blocked_users chat_backgrounds chat_backgrounds.background_value chat_backgrounds.overlay_color dating_passes
       push_notification_tokens push_notification_tokens.platform user_legal_acceptances user_onboarding_data user_onboarding_data.onboarding_version
       user_onboarding_data.location_provided user_sessions user_sessions.session_token user_sessions.device_info user_settings user_settings.time_zone
       user_status users users.phone_number users.gender users.referred_by_code verification_documents`.replace(
        /\s+/g,
        ' ',
      ),
    )
  })

  test('takes no text of a hundred thousand characters, even from Vera', async () => {
    const text = 'x'.repeat(100_000)
    // The keys are column types, so `type in huge` below picks the columns that can hold such a
    // text, each with a value of its own type.
    const huge: Record<string, unknown> = { text, jsonb: { text }, 'text[]': [text] }
    // Results that mean the text didn't get in: no row reached, no right, a refused value, a check
    // constraint or a duplicate. A foreign key error, 23503, isn't among them, since that is
    // checked only after the row with its text was accepted.
    const REFUSED = [0, '42501', '22023', '23514', '23505']
    const taken: string[] = []
    for (const table of tables) {
      // An `id` that is the row's own, not a reference to another table. It gets a fresh value for
      // the insert; with the old one, the duplicate key would stop the row and hide that nothing
      // limits the text.
      const id = table.columns.find(({ name, type, refers }) => name === 'id' && type === 'uuid' && !refers)
      for (const column of table.columns.filter(({ type }) => type in huge)) {
        const row = { ...table.row, [column.name]: huge[column.type] }
        const insert = column.insertable && inserting(table)
        // Tries changing the stored row and adding a new one, as each can be allowed without the
        // other. 0 stands for a way that isn't open at all.
        const results = [
          column.updatable ? await attempt(vera, updating(table, column), row) : 0,
          insert ? await attempt(vera, insert, id ? { ...row, id: randomUUID() } : row) : 0,
        ]
        if (results.some(result => !REFUSED.includes(result))) taken.push(`${table.name}.${column.name}`)
      }
    }
    expect(taken).toEqual([])
  })
})

describe('staff', () => {
  let moderator: Member
  beforeAll(async () => {
    moderator = await backend.staff('moderator')
  })

  /** Writes a row past all rights and answers its id. */
  async function store(table: string, row: Record<string, unknown>): Promise<string> {
    const list = Object.keys(row)
    // Only the columns in `row` are named, so the others get their defaults instead of null. The
    // table name becomes part of the SQL, which is why callers pass fixed names.
    const { rows } = await backend.pool.query(
      `insert into ${table} (${list}) select ${list} from jsonb_populate_record(null::${table}, $1) returning id`,
      [row],
    )
    return rows[0].id
  }

  test('do not decide about their own relationship', async () => {
    // The relationship belongs to the moderator who is about to decide, while the report comes
    // from Vera; only the first of these is the reason for the refusal.
    const relationship_id = await store('relationships', { user_id: moderator.id, type: 'dating' })
    const args = {
      report: await store('false_relationship_reports', { relationship_id, reported_by: vera.id }),
      verdict: 'dismissed',
    }
    const { error } = await moderator.client.rpc('resolve_false_relationship_report', args)
    expect(error?.message).toBe("You can't decide about your own relationship.")
  })
})

describe('addresses of files', () => {
  test('every one that members give is checked', async () => {
    // Lists text columns named like an address that members can write and that the trigger
    // `refuse_foreign_files` doesn't cover. Its arguments are the columns it checks, stored as
    // bytes with a zero after each. `encode` writes that zero as `\000`, so `a\000b\000` is split
    // into `a`, `b` and an empty rest. A new column with such a name shows up here until it is
    // given to the trigger or added below with a reason.
    const unchecked = await names(
      `select relname || '.' || attname as name
       from pg_class c join pg_attribute a on attrelid = c.oid and attnum > 0 and not attisdropped
       where relnamespace = 'public'::regnamespace and relkind = 'r' and atttypid in ('text'::regtype, 'text[]'::regtype)
         and attname ~ '(url|urls|uri|picture|photo|photos|image|images|avatar|background_value)$'
         and (has_column_privilege('authenticated', c.oid, attnum, 'insert, update')
           -- Given to a procedure.
           or attname = 'partner_face_photo')
         and not exists (
           select from pg_trigger where tgrelid = c.oid and tgfoid = 'private.refuse_foreign_files'::regproc
             and attname = any (string_to_array(encode(tgargs, 'escape'), '\\000')))
       order by 1`,
    )
    expect(unchecked).toEqual([
      // Reviewed by staff.
      'advertisements.cta_url',
      'advertisements.image_url',
      'advertisements.link_url',
      // The page of the certificate, which nothing shows.
      'couple_certificates.certificate_url',
      // Taken from the story that is answered, whatever is given.
      'messages.status_preview_url',
      'sticker_packs.icon_url',
      'stickers.image_url',
      // A name in a bucket, which its policy compares.
      'verification_documents.document_url',
    ])
  })

  // The cases share this path, so in nearly all of them only what stands before it decides. The
  // file itself is never uploaded here: the address is judged, not what it leads to.
  const file = '/storage/v1/object/public/media/a.jpg'
  test.each([
    ['the address that issued the token', () => backend.url + file, true],
    ['another name of the same machine', () => backend.url.replace('127.0.0.1', '192.168.1.20') + file, true],
    ['a further address of the installation', () => `https://example.com${file}`, true],
    ['elsewhere', () => `https://evil.example${file}`, false],
    ['another port of the machine', () => `http://127.0.0.1:1${file}`, false],
    ['a login that looks like the installation', () => `https://example.com@evil.example${file}`, false],
    ['a path that leaves the storage', () => `https://example.com${file}/../../../../../../x`, false],
    ['no scheme', () => `//evil.example${file}`, false],
    ['a script', () => 'javascript:alert(1)', false],
  ])('%s', async (_what, address, accepted) => {
    const picture = { profile_picture: address() }
    const { error } = await otto.client.from('users').update(picture).eq('id', otto.id)
    // An accepted update has no error, so the code is undefined; a refused one fails with 42501.
    expect(error?.code).toBe(accepted ? undefined : '42501')
  })

  test('what a post had before may stay when it is edited, and nothing joins it', async () => {
    // A host that members can't use. The pool puts the address into the post, as if it came from
    // before the rule.
    const old = 'https://old.example/1.jpg'
    const { rows } = await backend.pool.query(
      'insert into posts (user_id, media_urls) values ($1, array[$2]) returning id',
      [otto.id, old],
    )
    // Replaces the whole list, as an edit does, and answers the error code or undefined.
    const edit = async (...media_urls: string[]) =>
      (await otto.client.from('posts').update({ media_urls }).eq('id', rows[0].id)).error?.code
    expect(await edit(old, `https://example.com${file}`)).toBeUndefined()
    // Same host as the address that may stay, but another file: it is the exact address that is
    // excused, not where it points.
    expect(await edit(old, 'https://old.example/2.jpg')).toBe('42501')
  })
})
