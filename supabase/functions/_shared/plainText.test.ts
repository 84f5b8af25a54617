/*
 * Checks toPlainText against pairs of Markdown and expected text: marks that must go, and
 * lookalikes that must stay, such as 2**3**2, my_user_name and the underscores in an address.
 */
import { toPlainText } from './plainText'

// %j prints both strings as JSON, so their line breaks appear as \n in the test's name.
test.each([
  ['## Plan\n\n* **Bring** a *warm* coat\n* `npm start`', 'Plan\n\n- Bring a warm coat\n- npm start'],
  ['See [the map](https://maps.org/a_b_c).', 'See the map: https://maps.org/a_b_c.'],
  ['**PROFESSIONAL_HELP:** Counselor', 'PROFESSIONAL_HELP: Counselor'],
  ['**PROFESSIONAL_HELP: Counselor**', 'PROFESSIONAL_HELP: Counselor'],
  [
    '2 * 3 * 4 = 24, 2**3**2, my_user_name, __init__.py',
    '2 * 3 * 4 = 24, 2**3**2, my_user_name, __init__.py',
  ],
  ['One\n\n---\n\n> Two', 'One\n\nTwo'],
  [
    '_Cook_ together, __both__. ~~Not~~ https://maps.org/_a_',
    'Cook together, both. Not https://maps.org/_a_',
  ],
  ['| Day | Plan |\n|---|:--|\n| Friday | Dinner |', 'Day · Plan\nFriday · Dinner'],
  ['- Keep this\n1. And this', '- Keep this\n1. And this'],
])('%j reads %j', (markdown, text) => {
  expect(toPlainText(markdown)).toBe(text)
})
