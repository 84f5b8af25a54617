/*
 * Starts a test backend on the project in `local/fixture` and fills it with the rows that tests
 * rely on by number. Both members are created first, because their ids go into the rows. The
 * caller receives the running backend and has to stop it.
 */
import { startTestBackend } from '../../tests/backend'

/** The small blog with two writers. Post 1 is full of everything, post 2 is bare, post 3 is hidden. */
export async function startBlog() {
  const backend = await startTestBackend({ projectDir: 'local/fixture' })
  const [ann, bob] = [await backend.member('Ann'), await backend.member('Bob')]
  const blog: Record<string, object[]> = {
    people: [
      { id: ann.id, name: 'Ann', email: 'ann@x', secret: 'diary' },
      { id: bob.id, name: 'Bob', email: 'bob@x', secret: null },
    ],
    posts: [
      {
        ...{ author_id: ann.id, reviewer_id: bob.id, title: 'First, "light"', tags: ['a', 'b, c'] },
        ...{ meta: { size: 3, deep: { list: [1, 'two'] } }, hidden: false, created_at: '2024-01-01' },
      },
      { author_id: bob.id, title: 'Second', tags: [], hidden: false, created_at: '2024-01-02' },
      { author_id: ann.id, title: 'Third', tags: ['a'], hidden: true, created_at: '2024-01-03' },
    ],
    comments: [
      { post_id: 1, author_id: bob.id, text: 'Nice' },
      { post_id: 1, author_id: ann.id, text: 'Thanks', parent_id: 1 },
      { post_id: 2, author_id: ann.id, text: 'Good' },
    ],
    likes: [
      { post_id: 1, person_id: ann.id },
      { post_id: 1, person_id: bob.id },
    ],
  }
  // Tables are filled one after another in the order written above: posts need their people,
  // comments and likes need their posts.
  for (const [table, rows] of Object.entries(blog)) {
    // The rows of one table name different columns. With `defaultToNull` off, a column that a row
    // leaves out takes its default instead of null.
    const { error } = await backend.service().from(table).insert(rows, { defaultToNull: false })
    if (error) throw new Error(`${table}: ${error.message}`)
  }
  return { backend, ann, bob }
}
