import { type Member, startTestBackend } from '../../tests/backend'

const ROUNDS = 40

/** Reads the figures of an ad with 1,000 events and of one with 1,000,000, as its owner and as an admin. */
export async function measureAds() {
  const backend = await startTestBackend()
  try {
    const [owner, admin] = [await backend.member('Owner'), await backend.staff('admin')]
    const adWith = async (events: number) => {
      const { data } = await owner.client
        .from('advertisements')
        .insert({ title: 'Rings', total_budget: 20, user_id: owner.id, created_by: owner.id })
        .select('id')
        .single()
        .throwOnError()
      await backend.pool.query(
        `insert into advertisement_impressions (advertisement_id) select $1 from generate_series(1, $2::int)`,
        [data.id, events * 0.9],
      )
      await backend.pool.query(
        `insert into advertisement_clicks (advertisement_id) select $1 from generate_series(1, $2::int)`,
        [data.id, events * 0.1],
      )
      return data.id as string
    }
    const read = async ({ client }: Member, ad: string) => {
      const { data } = await client
        .from('advertisements')
        .select('impressions, clicks, likes, comments, shares, spend')
        .eq('id', ad)
        .single()
        .throwOnError()
      return data.impressions + data.clicks
    }
    const price = ({ client }: Member, ad: string) =>
      client.rpc('compute_ad_spend').eq('advertisement_id', ad).throwOnError()

    const median = async (task: () => PromiseLike<unknown>) => {
      const times: number[] = []
      for (let round = 0; round < ROUNDS; round++) {
        const start = performance.now()
        await task()
        times.push(performance.now() - start)
      }
      return times.sort((a, b) => a - b)[ROUNDS / 2] ?? 0
    }
    console.log('Figures of one ad, to its owner and with its price to an admin:')
    for (const events of [1000, 1_000_000]) {
      const ad = await adWith(events)
      if ((await read(owner, ad)) !== events) throw new Error('Some events are not counted.')
      await median(() => price(admin, ad))
      const [own, priced] = [await median(() => read(owner, ad)), await median(() => price(admin, ad))]
      console.log(
        `  ${events.toLocaleString('en').padStart(9)} events: ${own.toFixed(1)} ms, ${priced.toFixed(1)} ms`,
      )
    }
  } finally {
    await backend.stop()
  }
}
