/** The look of every mail; the product's web server writes its own with it. */

export interface Letter {
  subject: string
  text: string
  html: string
}

interface Content {
  subject: string
  title: string
  opening: string
  /**
   * Give either this or `code`: the HTML draws the button if there is an action and the code
   * otherwise, while the plain text would list both.
   */
  action?: { label: string; link: string }
  code?: string
  closing: string
}

export function letter({ subject, title, opening, action, code, closing }: Content): Letter {
  // Parts that are not given drop out before the join, so they leave no gap of blank lines. Of an
  // action only the link appears, since plain text has no button to label.
  const text = [title, opening, action?.link, code, closing, 'Tethervow'].filter(Boolean).join('\n\n')
  const middle = action
    ? `<p style="margin:28px 0"><a href="${escaped(action.link)}" style="display:inline-block;padding:14px 24px;border-radius:12px;background:#1557B0;color:#ffffff;font-weight:600;text-decoration:none">${escaped(action.label)}</a></p>
<p style="margin:0 0 20px;font-size:14px;color:#5F6368">If the button does nothing, copy this address into your browser:<br><a href="${escaped(action.link)}" style="color:#1557B0;word-break:break-all">${escaped(action.link)}</a></p>`
    : `<p style="margin:28px 0;font-size:34px;font-weight:700;letter-spacing:8px">${escaped(code ?? '')}</p>`
  const html = `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${escaped(subject)}</title></head>
<body style="margin:0;padding:32px 16px;background:#F8F9FA;color:#1F1F1F;font:16px/1.5 -apple-system,'Segoe UI',Roboto,Arial,sans-serif">
<div style="max-width:480px;margin:0 auto;padding:32px;border-radius:16px;background:#ffffff">
<h1 style="margin:0 0 12px;font-size:24px;line-height:1.25">${escaped(title)}</h1>
<p style="margin:0">${escaped(opening)}</p>
${middle}
<p style="margin:0;font-size:14px;color:#5F6368">${escaped(closing)}</p>
</div>
</body>
</html>`
  return { subject, text, html }
}

/**
 * The single quote is not among these, so attributes that take escaped text must stand in double
 * quotes.
 */
const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/**
 * One pass over the text, so the ampersands it inserts are not escaped again: "a<b&c" becomes
 * "a&lt;b&amp;c".
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, character => ENTITIES[character] ?? '')

/**
 * Passes no action, which makes letter() print the code large. The ten minutes are only wording
 * here and must agree with how long a code is accepted.
 */
export function codeLetter(code: string): Letter {
  return letter({
    subject: `${code} is your Tethervow code`,
    title: 'Your code',
    opening: 'Type this code in Tethervow to prove that this address is yours.',
    code,
    closing:
      'It works for ten minutes. Nobody from Tethervow will ever ask you for it. If you didn’t ask for a code, you can ignore this mail.',
  })
}
