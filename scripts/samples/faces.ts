/*
 * Builds each face as an SVG from a few colours and proportions, then has sharp turn it into a
 * picture with blur and grain. Every face is saved twice: as a plain WebP, and as a darker, tilted
 * and cropped JPEG that shows the same person differently. Both come from the same drawing, so a
 * changed colour or proportion alters the pair together. The results land in the pictures folder
 * beside the script, which must exist, as sharp doesn't create folders.
 */
import path from 'node:path'
import sharp from 'sharp'

/**
 * Draws the faces of two sample members, so that a new installation has somebody to find by a photo. Nobody real is in
 * them. They have just enough light, shade and grain to pass for photos with the face recognition. `pictures` holds the
 * results: the registered photo, and another one to search with.
 *
 *     npx tsx scripts/samples/faces.ts
 */
interface Face {
  /**
   * The middle tone of a radial gradient that runs from `light` through this to `shade` at the
   * rim.
   */
  skin: string
  light: string
  /**
   * Also colours the ears, the neck and the lines around eyes and nose.
   */
  shade: string
  hair: string
  iris: string
  lips: string
  clothes: string
  /**
   * The background, which also fills the corners that open when the picture is tilted.
   */
  ground: string
  /** 1 is usual. */
  width: number
  /**
   * Scales the lower face only; `width` governs cheeks, ears and hair.
   */
  jaw: number
  /**
   * Spreads the nostrils and the folds beside the mouth; above 1 is broader.
   */
  nose: number
  /**
   * Scales the eyes around their own centres, without moving them or the brows.
   */
  eyes: number
  bearded?: boolean
}

/**
 * The keys become file names, such as face-of-noa.webp and noa-on-another-day.jpg.
 */
const faces: Record<string, Face> = {
  noa: {
    skin: '#E6B493',
    light: '#F8D9C0',
    shade: '#A9704F',
    hair: '#C99A4A',
    iris: '#4F7C94',
    lips: '#BF6A62',
    clothes: '#C8553D',
    ground: '#CFD8D6',
    width: 0.94,
    jaw: 0.85,
    nose: 1,
    eyes: 1,
  },
  mateo: {
    skin: '#BD8359',
    light: '#DCAB82',
    shade: '#75462A',
    hair: '#231711',
    iris: '#3C2415',
    lips: '#985347',
    clothes: '#4F772D',
    ground: '#C3CBB0',
    width: 1.06,
    jaw: 1.25,
    nose: 1.35,
    eyes: 0.88,
    bearded: true,
  },
}

/**
 * Draws one eye around x and, outside the scaled group, its brow: x = 210 gives a brow from 176 to
 * 244 whatever the eye's scale. The filters `soft` and `edge` are defined by the surrounding
 * drawing, so this works only inside it.
 */
const eye = (x: number, { shade, hair, iris, eyes }: Face) => `
<g transform="translate(${x} 236) scale(${eyes})">
<ellipse rx="34" ry="22" fill="${shade}" opacity=".35" filter="url(#soft)"/>
<path d="M-25 2Q-12-13 2-13Q17-12 25 3Q12 12-2 12Q-16 11-25 2Z" fill="#F3EEEA"/>
<circle r="11.5" cy="-1" fill="${iris}"/><circle r="5.5" cy="-1" fill="#0C0808"/><circle r="2.6" cx="3.5" cy="-5" fill="#fff"/>
<path d="M-27 3Q-12-15 2-15Q18-14 27 3" fill="none" stroke="#1C1210" stroke-width="4.5"/>
<path d="M-24-20Q-8-27 10-25Q20-23 26-17M-22 18Q0 26 22 17" fill="none" stroke="${shade}" stroke-width="2.5" opacity=".6"/></g>
<path d="M${x - 34} 205Q${x - 4} 188 ${x + 34} 203" fill="none" stroke="${hair}" stroke-width="10" stroke-linecap="round" opacity=".85" filter="url(#edge)"/>`

/**
 * Later shapes cover earlier ones, so the order matters: ground, back hair, neck, clothes, ears,
 * then the face with its features. What belongs to the face is clipped to its outline, so shadows,
 * beard and hairline can't spill over the edge.
 */
function drawing(face: Face): string {
  const { skin, light, shade, hair, lips, clothes, ground, width, jaw, nose, bearded } = face
  /** A place at both sides of the face. */
  const beside = (distance: number, draw: (x: number, side: number) => string) =>
    [-1, 1].map(side => draw(256 + side * distance, side)).join('')
  // Runs from the temples over the forehead and down to the chin at y = 388. At y = 350 the jaw
  // reaches 70 times `jaw` to each side: for mateo 87.5, so from 168.5 to 343.5. The path serves
  // as the clip for everything on the face.
  const outline = `M${256 - 108 * width} 200Q${256 - 112 * width} 96 256 92Q${256 + 112 * width} 96 ${256 + 108 * width} 200
Q${256 + 106 * width} 290 ${256 + 70 * jaw} 350Q${256 + 34 * jaw} 386 256 388Q${256 - 34 * jaw} 386 ${256 - 70 * jaw} 350
Q${256 - 106 * width} 290 ${256 - 108 * width} 200Z`
  // Half the width of the back hair at its lower end, and how far down it goes: short for a
  // bearded face, past the shoulders otherwise.
  const [hairWidth, hairEnd] = bearded ? [115 * width, 270] : [150 * width, 440]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512" width="512" height="512"><defs>
<filter id="edge"><feGaussianBlur stdDeviation="1.6"/></filter><filter id="soft"><feGaussianBlur stdDeviation="6"/></filter>
<filter id="wide" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="14"/></filter>
<radialGradient id="skin" cx=".45" cy=".4" r=".65"><stop stop-color="${light}"/><stop offset=".6" stop-color="${skin}"/><stop offset="1" stop-color="${shade}"/></radialGradient>
<clipPath id="face"><path d="${outline}"/></clipPath></defs>
<path d="M0 0H512V512H0Z" fill="${ground}"/>
<path d="M${256 - 130 * width} 250Q${256 - 150 * width} 50 256 50Q${256 + 150 * width} 50 ${256 + 130 * width} 250L${256 + hairWidth} ${hairEnd}H${256 - hairWidth}Z" fill="${hair}"/>
<path d="M196 330H316V430Q256 470 196 430Z" fill="${shade}"/>
<path d="M40 512Q60 430 200 410Q256 450 312 410Q452 430 472 512Z" fill="${clothes}"/>
${beside(110 * width, x => `<ellipse cx="${x}" cy="248" rx="14" ry="30" fill="${shade}"/>`)}
<path d="M200 350Q256 420 312 350V400Q256 440 200 400Z" opacity=".35" filter="url(#soft)"/>
<g clip-path="url(#face)"><path d="M0 0H512V512H0Z" fill="url(#skin)"/>
${beside(106 * width, (x, side) => `<ellipse cx="${x}" cy="265" rx="${32 + side * 10}" ry="125" opacity="${0.3 + side * 0.05}" filter="url(#wide)"/>`)}
<ellipse cx="246" cy="165" rx="55" ry="26" fill="#fff" opacity=".18" filter="url(#wide)"/>
${beside(58 * width, x => `<ellipse cx="${x}" cy="278" rx="24" ry="15" fill="#fff" opacity=".17" filter="url(#soft)"/>`)}
${beside(75 * width, x => `<ellipse cx="${x}" cy="290" rx="30" ry="22" fill="${lips}" opacity=".22" filter="url(#wide)"/>`)}
${beside(30 * nose, (x, side) => `<path d="M${x} 296Q${256 + side * 52} 312 ${256 + side * 54} 336" fill="none" stroke="${shade}" stroke-width="6" opacity=".5" filter="url(#edge)"/>`)}
<ellipse cx="256" cy="86" rx="${130 * width}" ry="50" fill="${hair}" filter="url(#edge)"/>
<path d="M250 215Q${268 + 4 * nose} 262 274 282Q262 300 240 292" fill="none" stroke="${shade}" stroke-width="7" opacity=".45" filter="url(#soft)"/>
<ellipse cx="254" cy="258" rx="7" ry="34" fill="#fff" opacity=".22" filter="url(#soft)"/>
<path d="M${256 - 21 * nose} 286Q${256 - 24 * nose} 298 ${256 - 10 * nose} 298Q256 306 ${256 + 10 * nose} 298Q${256 + 24 * nose} 298 ${256 + 21 * nose} 286" fill="none" stroke="${shade}" stroke-width="4.5" opacity=".8" filter="url(#edge)"/>
${beside(10 * nose, x => `<ellipse cx="${x}" cy="297" rx="5.5" ry="3" fill="#2A1310" opacity=".75"/>`)}
${bearded ? `<path d="M150 280Q170 310 210 312Q256 300 302 312Q342 310 362 280V400H150Z" fill="${hair}" opacity=".6" filter="url(#soft)"/>` : ''}
<g transform="translate(256 330)" fill="none" stroke="#4A1D1B">
<path d="M-42-5Q-18-12-7-11Q0-8 7-11Q18-12 42-5Q24 26 0 27Q-24 26-42-5Z" fill="${lips}" stroke="none"/>
<path d="M-35-3Q0 2 35-3Q20 17 0 17Q-20 17-35-3Z" fill="#F4EEE8" stroke="none"/>
<path d="M-42-5Q0 4 42-5" stroke-width="2.5"/><path d="M-30 8Q0 24 30 8" stroke-width="2" opacity=".6"/></g>
${beside(46, x => eye(x, face))}</g></svg>`
}

async function photograph(face: Face): Promise<Buffer> {
  // As large as the drawing, so that it covers it exactly. Its mean is middle grey, which soft
  // light leaves nearly unchanged, so the grain adds texture without shifting the brightness.
  const grain = sharp({
    create: {
      width: 512,
      height: 512,
      channels: 3,
      background: 'grey',
      noise: { type: 'gaussian', mean: 128, sigma: 25 },
    },
  })
  // The blur is finished before the grain is laid over it; otherwise it would smooth the grain
  // away too.
  return sharp(
    await sharp(Buffer.from(drawing(face)))
      .blur(1)
      .png()
      .toBuffer(),
  )
    .composite([{ input: await grain.png().toBuffer(), blend: 'soft-light' }])
    .png()
    .toBuffer()
}

async function main() {
  for (const [name, face] of Object.entries(faces)) {
    const place = (file: string) => path.join(__dirname, 'pictures', file)
    await sharp(await photograph(face))
      .webp({ quality: 80 })
      .toFile(place(`face-of-${name}.webp`))
    // Another day: less light, and the head tilted.
    const darker = await sharp(await photograph(face))
      .modulate({ brightness: 0.85, saturation: 0.8 })
      .png()
      .toBuffer()
    // Tilting by 10 degrees enlarges the canvas from 512 to about 593 pixels a side. The cut from
    // 40 to 540 fits inside that and removes much of the filled corners.
    await sharp(darker)
      .rotate(10, { background: face.ground })
      .extract({ left: 40, top: 40, width: 500, height: 500 })
      .jpeg({ quality: 80 })
      .toFile(place(`${name}-on-another-day.jpg`))
  }
}
void main()
