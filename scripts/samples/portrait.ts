/** How a sample member looks. Colours are hex codes. */
export interface Looks {
  skin: string
  /**
   * Also the colour of the beard, and for the style 'scarf' the colour of the cloth, since no hair
   * is drawn then.
   */
  hair: string
  /**
   * A new style also needs an entry in the `hair` table below, whose `Record` type requires one
   * for each member of this union.
   */
  style: 'short' | 'long' | 'bun' | 'curls' | 'bob' | 'scarf' | 'shaved'
  clothes: string
  /**
   * Fills the whole square behind the person; a white radial gradient then lightens it around the
   * upper middle.
   */
  ground: string
  beard?: boolean
  glasses?: boolean
}

// Each style as the part behind the head and the part over the forehead.
const hair: Record<Looks['style'], (colour: string) => [string, string]> = {
  // The empty first part means that nothing is drawn behind the head.
  short: c => [
    '',
    `<path d="M152 232Q142 116 256 112T360 232Q346 190 322 176Q250 190 196 164Q164 188 152 232Z" fill="${c}"/>`,
  ],
  long: c => [
    `<path d="M140 240Q132 100 256 98T372 240L384 420H128Z" fill="${c}"/>`,
    `<path d="M152 244Q150 122 262 118Q236 184 152 244ZM262 118Q362 122 360 244Q286 196 262 118Z" fill="${c}"/>`,
  ],
  bun: c => [
    `<circle cx="256" cy="92" r="48" fill="${c}"/>`,
    `<path d="M150 240Q146 114 256 112T362 240Q340 168 256 160T150 240Z" fill="${c}"/>`,
  ],
  // Each triple is the x, y and radius of one circle. Together the seven run from one side of the
  // head over the crown to the other, and the group gives them their shared fill.
  curls: c => [
    `<g fill="${c}">${[
      [166, 226, 42],
      [162, 166, 48],
      [204, 122, 50],
      [258, 106, 52],
      [312, 124, 50],
      [350, 168, 48],
      [348, 226, 42],
    ]
      .map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}"/>`)
      .join('')}</g>`,
    `<path d="M154 214Q158 118 256 118T358 214Q330 164 292 172Q256 150 222 172Q184 164 160 206Z" fill="${c}"/>`,
  ],
  bob: c => [
    `<path d="M134 330Q116 100 256 100T378 330Q352 356 316 340H196Q160 356 134 330Z" fill="${c}"/>`,
    `<path d="M154 222Q156 124 256 122T358 222Q340 186 256 188T154 222Z" fill="${c}"/>`,
  ],
  scarf: c => [
    `<path d="M130 250Q122 92 256 90T382 250Q392 360 350 440H162Q120 360 130 250Z" fill="${c}"/>`,
    `<path d="M148 250Q146 118 256 116T364 250Q350 160 256 158T148 250Z" fill="${c}"/>`,
  ],
  // The reduced opacity lets the skin show through, which reads as stubble instead of a full head
  // of hair.
  shaved: c => [
    '',
    `<path d="M154 214Q154 120 256 118T358 214Q336 158 256 156T154 214Z" fill="${c}" opacity=".55"/>`,
  ],
}

/** A drawn face, as SVG. */
export function portrait({ skin, hair: colour, style, clothes, ground, beard, glasses }: Looks): string {
  // The renaming to `colour` in the parameters keeps `hair` free for the table of styles that is
  // looked up here.
  const [behind, front] = hair[style](colour)
  // SVG paints in the order of the text, so later shapes cover earlier ones: ground, back hair,
  // neck, clothes, ears, head, beard, features, scarf folds, front hair and glasses. Moving the
  // back hair after the head would hide the face. The coordinates all belong to the 512 by 512
  // view box, so a new shape has to fit the head around x = 256. Optional parts leave an empty
  // line when they are absent.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512" width="512" height="512">
<defs><radialGradient id="g" cy=".3" r=".9"><stop stop-color="#fff" stop-opacity=".55"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs>
<path d="M0 0H512V512H0Z" fill="${ground}"/><path d="M0 0H512V512H0Z" fill="url(#g)"/>
${behind}
<path d="M210 320H302V420Q256 452 210 420Z" fill="${skin}"/><path d="M210 352Q256 400 302 352V376Q256 416 210 376Z" fill="#000" opacity=".12"/>
<path d="M60 512Q68 418 208 398Q256 446 304 398Q444 418 452 512Z" fill="${clothes}"/>
<circle cx="156" cy="256" r="20" fill="${skin}"/><circle cx="356" cy="256" r="20" fill="${skin}"/>
<path d="M156 222Q156 130 256 130T356 222Q360 366 256 368T156 222Z" fill="${skin}"/>
${beard ? `<path d="M157 262Q170 304 212 294Q256 280 300 294Q342 304 355 262Q356 384 256 386T157 262Z" fill="${colour}"/>` : ''}
<g fill="#EE6C5B" opacity=".2"><circle cx="192" cy="286" r="20"/><circle cx="320" cy="286" r="20"/></g>
<g fill="#2B2230"><circle cx="212" cy="246" r="9"/><circle cx="300" cy="246" r="9"/></g>
<g fill="none" stroke-linecap="round"><path d="M194 222Q212 210 230 220M282 220Q300 210 318 222" stroke="#2B2230" stroke-width="7" opacity=".75"/>
<path d="M256 258Q248 280 260 282" stroke="#000" stroke-width="5" opacity=".22"/></g>
<path d="M222 306Q256 348 290 306Q256 316 222 306Z" fill="#fff" stroke="#8C3B3B" stroke-width="5" stroke-linejoin="round"/>
${style === 'scarf' ? `<path d="M152 300Q190 392 256 392T360 300L366 440Q256 480 146 440Z" fill="${colour}"/>` : ''}
${front}
${glasses ? '<g fill="#fff" fill-opacity=".18" stroke="#2B2230" stroke-width="6"><circle cx="212" cy="248" r="31"/><circle cx="300" cy="248" r="31"/><path d="M243 244Q256 236 269 244" fill="none"/></g>' : ''}
</svg>`
}
