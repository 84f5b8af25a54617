/*
 * Times two reads of one ad's figures, with 1000 and with 1,000,000 events given as sizes. The
 * events go in straight through the pool, nine impressions to each click, so 1000 become 900 and
 * 100. Only the functions returned at the end are the tasks to time.
 */
import { compareSizes } from './sizes'

/** Reads the figures of an ad as its owner, and prices it as an admin. */
export const measureAds = () =>
  compareSizes(1000, 1_000_000, async ({ member, staff, pool }, events) => {
    const [owner, admin] = [await member('Owner'), await staff('admin')]
    const { data: ad } = await owner.client
      .from('advertisements')
      .insert({ title: 'Rings', total_budget: 20, user_id: owner.id, created_by: owner.id })
      .select('id')
      .single()
      .throwOnError()
    await pool.query(
      'insert into advertisement_impressions (advertisement_id) select $1 from generate_series(1, $2::int)',
      [ad.id, events * 0.9],
    )
    await pool.query(
      'insert into advertisement_clicks (advertisement_id) select $1 from generate_series(1, $2::int)',
      [ad.id, events * 0.1],
    )
    return {
      'to its owner': async () => {
        const { data } = await owner.client
          .from('advertisements')
          .select('impressions, clicks, likes, comments, shares, spend')
          .eq('id', ad.id)
          .single()
          .throwOnError()
        // Both counts must add up to `events`, or a quick answer that left some out would pass as
        // a good time.
        if (data.impressions + data.clicks !== events) throw new Error('Some events are not counted.')
      },
      'its price, to an admin': () =>
        admin.client.rpc('compute_ad_spend').eq('advertisement_id', ad.id).throwOnError(),
    }
  })
