/*
 * Fills the database with payment methods and sample ads, each ad with a payment. The methods go
 * in first, because a payment looks up its method by the type bank_transfer. Whether an ad has
 * figures decides its course: with them it is approved, paid and has a receipt; without them ad
 * and payment stay pending. The members must exist already, as idOf gives their ids.
 */
import type { Name } from './people'
import type { Samples } from './samples'

interface Ad {
  by: Name
  title: string
  text: string
  /**
   * Name of a picture that `file` turns into the stored address.
   */
  picture: string
  placement: string
  website: string
  /**
   * A Postgres interval, such as '12 days'. It sets when the ad was created and started, and when
   * its payment was made.
   */
  ago: string
  /** What came of it; without, its payment still waits for an admin. */
  figures?: [impressions: number, clicks: number, likes: number, spend: number]
}

const ads: Ad[] = [
  {
    by: 'amara',
    title: 'Two cups, one table',
    text: 'Breakfast for couples at the corner café. The second croissant is on us.',
    picture: 'coffee.svg',
    placement: 'all',
    website: 'https://example.com/breakfast',
    ago: '12 days',
    figures: [1840, 96, 31, 8.82],
  },
  {
    by: 'robin',
    title: 'Picnics, packed for two',
    text: 'Basket, blanket and forks. We never forget the forks.',
    picture: 'picnic.svg',
    placement: 'feed',
    website: 'https://example.com/picnics',
    ago: '6 days',
    figures: [620, 24, 9, 2.41],
  },
  {
    by: 'tomas',
    title: 'Tents that fit two and a dog',
    text: 'Light enough for one of you to carry.',
    picture: 'mountains.svg',
    placement: 'feed',
    website: 'https://example.com/tents',
    ago: '3 hours',
  },
]

/**
 * Each row is name, type, account details as JSON text, and instructions. The position in the list
 * becomes display_order, starting at 0.
 */
const methods = [
  [
    'Bank Transfer',
    'bank_transfer',
    '{"bank_name": "Example Bank", "account_name": "Tethervow Ads", "account_number": "0000 1234 5678"}',
    "1. Transfer your ad's total budget.\n2. Name your ad as the purpose.\n3. Upload a photo of the confirmation.",
  ],
  ['Mobile Money', 'mobile_money', '{"number": "+1 555 010 0199"}', 'Send the amount and keep the message.'],
]

/** Ways to pay for ads, and some that were. */
export async function addAds({ sql, idOf, file }: Samples) {
  for (const [order, [name, type, details, instructions]] of methods.entries()) {
    await sql(
      `insert into public.payment_methods (name, payment_type, account_details, instructions, display_order)
       values ($1, $2, $3, $4, $5)`,
      [name, type, details, instructions, order],
    )
  }
  for (const { by, title, text, picture, placement, website, ago, figures } of ads) {
    // The parameters count on the order of `figures`: for the first ad, 1840, 96, 31 and 8.82 fill
    // $10 to $13 as impressions, clicks, likes and spend. An ad without figures gets four zeros
    // there, so the number of parameters stays 13. Every ad ends 60 days from now, whenever it
    // started.
    const { rows } = await sql(
      `insert into public.advertisements (user_id, created_by, title, description, image_url, placement, cta_type,
         cta_url, daily_budget, total_budget, start_date, end_date, created_at, active, status, billing_status,
         billing_provider, impressions, clicks, likes, spend, targeting)
       values ($1, $1, $2, $3, $4, $5, 'website', $6, 5, 60, now() - $7::interval, now() + interval '60 days',
         now() - $7::interval, true, $8, $9, 'bank_transfer', $10, $11, $12, $13, '{"locations": "Lisbon"}')
       returning id`,
      [
        ...[idOf[by], title, text, await file(picture, by, `ad-${picture}`), placement, website, ago],
        ...(figures ? ['approved', 'paid', ...figures] : ['pending', 'pending', 0, 0, 0, 0]),
      ],
    )
    // One statement writes both rows: the inner insert returns the payment, and the outer one
    // makes a receipt from it only if it is approved. If no method had the type bank_transfer, the
    // select would be empty and neither row would be written, without an error. The amount of 60
    // equals the ad's total budget.
    await sql(
      `with payment as (
         insert into public.payment_submissions (user_id, advertisement_id, payment_method_id, amount,
           payment_proof_url, transaction_reference, status, verified_at, created_at)
         select $1, $2, id, 60, '', 'TX-2048', $3, case $3 when 'approved' then now() end, now() - $4::interval
         from public.payment_methods where payment_type = 'bank_transfer' returning *
       )
       insert into public.ad_payment_receipts (advertisement_id, payment_submission_id, user_id, amount,
         receipt_number, issued_at)
       select $2, id, $1, amount, private.new_receipt_number(), created_at from payment where status = 'approved'`,
      [idOf[by], rows[0].id, figures ? 'approved' : 'pending', ago],
    )
  }
}
