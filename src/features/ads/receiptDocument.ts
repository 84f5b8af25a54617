/**
 * Puts the facts of a receipt into one HTML string with its styles inside, so the page needs no
 * other file. Rows are built first, cards wrap them, and the template sets the cards into a grid.
 * The facts arrive as finished text: amounts and dates are not formatted here. An empty email
 * leaves out its row and an empty logo its image, while the other facts are printed even when
 * empty. The amount stands twice, as the amount and as the total paid, both from the same fact.
 */
interface ReceiptFacts {
  number: string
  id: string
  amount: string
  issued: string
  title: string
  placement: string
  status: string
  name: string
  email: string
  /** A data address; empty when it couldn't be read. */
  logo: string
}

/**
 * Holds the same five signs as the pattern in escapeHtml; the two have to change together.
 */
const escaped: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
/**
 * One pass over the text, so the ampersands it puts in are not escaped again: "A & <B>" becomes "A
 * &amp; &lt;B&gt;". A sign added to the pattern but not to the table would vanish from the text.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, sign => escaped[sign] ?? '')

/**
 * Only the value is escaped; the label goes in as it stands, so it has to be fixed text or valid
 * HTML. The kind becomes a second class: "total" brings the dashed rule above and the larger
 * figure.
 */
const row = (label: string, value: string, kind = '') =>
  `<div class="row ${kind}"><span class="label">${label}</span><span class="value">${escapeHtml(value)}</span></div>`

/**
 * The content is HTML already and is not escaped, since that would print the rows' tags as text.
 * Whoever builds it escapes the facts in it, as row does.
 */
const card = (title: string, content: string, kind = '') =>
  `<section class="card ${kind}"><h2>${title}</h2>${content}</section>`

/** The receipt as a page of its own, from which the PDF is made. */
export const receiptDocument = (facts: ReceiptFacts) => `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>Receipt ${escapeHtml(facts.number)}</title>
<style>
* { box-sizing: border-box; margin: 0; }
body { padding: 24px; font: 13px/1.45 Arial, sans-serif; color: #1f2937; background: #f3f4f6; }
.sheet { padding: 28px; background: #ffffff; border: 1px solid #e5e7eb; border-radius: 14px; }
.brand { display: flex; align-items: center; gap: 12px; }
.brand img { width: 44px; height: 44px; border-radius: 10px; }
.brand div { flex: 1; }
.name { font-size: 17px; font-weight: bold; }
.soft { font-size: 12px; color: #6b7280; }
/* White letters need their ground in print too. */
.paid { padding: 6px 16px; border-radius: 999px; font-size: 12px; font-weight: bold;
  color: #ffffff; background: #15803d; -webkit-print-color-adjust: exact; print-color-adjust: exact; }
h1 { margin-top: 24px; font-size: 25px; font-weight: bold; }
.grid { display: grid; grid-template-columns: 1fr 1fr; gap: 14px; margin: 20px 0 14px; align-items: start; }
.card { padding: 14px 16px; border: 1px solid #e5e7eb; border-radius: 10px; }
h2 { margin-bottom: 8px; font-size: 11px; letter-spacing: 0.6px; text-transform: uppercase; color: #4b5563; }
.row { display: flex; justify-content: space-between; gap: 12px; padding: 3px 0; }
.label { font-size: 12px; color: #6b7280; white-space: nowrap; }
.value { font-weight: bold; text-align: right; overflow-wrap: anywhere; }
.total { margin-top: 8px; padding-top: 10px; border-top: 1px dashed #9ca3af; }
.total .value { font-size: 17px; }
footer { margin-top: 20px; font-size: 11px; text-align: center; color: #6b7280; }
</style>
</head>
<body>
<main class="sheet">
<div class="brand">
${facts.logo && `<img src="${facts.logo}" alt="">`}
<div><p class="name">Tethervow</p><p class="soft">Relationships, on the record</p></div>
<span class="paid">PAID</span>
</div>
<h1>Ad Payment Receipt</h1>
<p class="soft">Receipt #${escapeHtml(facts.number)} • Issued ${escapeHtml(facts.issued)}</p>
<div class="grid">
${card(
  'Billed To',
  row('Name', facts.name) + (facts.email && row('Email', facts.email)) + row('Receipt', `#${facts.number}`),
)}
${card(
  'Ad Details',
  row('Title', facts.title) + row('Placement', facts.placement) + row('Status', facts.status),
)}
${card(
  'Billing',
  row('Amount', facts.amount) + row('Receipt ID', facts.id) + row('Total Paid', facts.amount, 'total'),
)}
</div>
${card(
  'Notes',
  '<p>This receipt confirms payment for your advertisement on Tethervow. Please retain for your records.</p>',
)}
<footer>Tethervow • Ads &amp; Billing</footer>
</main>
</body>
</html>`
