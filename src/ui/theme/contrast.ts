type Rgb = [number, number, number]

const BLACK: Rgb = [0, 0, 0]
const WHITE: Rgb = [255, 255, 255]

const parse = (hex: string): Rgb => [1, 3, 5].map(at => Number.parseInt(hex.slice(at, at + 2), 16)) as Rgb
const format = (rgb: Rgb) =>
  `#${rgb.map(part => Math.round(part).toString(16).padStart(2, '0')).join('')}`.toUpperCase()
const blend = (from: Rgb, to: Rgb, share: number) =>
  from.map((part, at) => part + ((to[at] ?? 0) - part) * share) as Rgb

function luminance(rgb: Rgb) {
  const [red = 0, green = 0, blue = 0] = rgb.map(part => {
    const value = part / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function ratio(a: Rgb, b: Rgb) {
  const [dark = 0, light = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y)
  return (light + 0.05) / (dark + 0.05)
}

/** How well two colours can be told apart, from 1 to 21. Text needs 4.5. */
export const contrast = (a: string, b: string) => ratio(parse(a), parse(b))

/** `share` of `over` laid on `under`, as an opaque colour. */
export const mix = (under: string, over: string, share: number) =>
  format(blend(parse(under), parse(over), share))

// A little above 4.5, for what rounding takes away.
const READABLE = 4.6

/** The colour itself where it can be read on all the grounds, else the nearest shade of it that can. */
export function readable(color: string, ...grounds: string[]) {
  const behind = grounds.map(parse)
  const towards = luminance(behind[0] ?? WHITE) > 0.18 ? BLACK : WHITE
  const start = parse(color)
  for (let share = 0; share < 1; share += 0.02) {
    const shade = blend(start, towards, share)
    if (behind.every(ground => ratio(shade, ground) >= READABLE)) return format(shade)
  }
  return format(towards)
}
