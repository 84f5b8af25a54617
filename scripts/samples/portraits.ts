/*
 * Turns a table of looks into a generated TypeScript module. Each entry becomes an SVG through
 * `portrait`, which `sharp` renders to WebP, and the bytes end up as a base64 string in one line
 * of source. The pictures are made concurrently, but `Promise.all` keeps the order of the table.
 * The module is written once at the end, so a drawing that fails leaves the earlier file as it
 * was.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import sharp from 'sharp'
import { type Looks, portrait } from './portrait'

/**
 * Draws the pictures of the members that admins can add. Server functions can't draw, so they carry the result:
 *
 *     npx tsx scripts/samples/portraits.ts
 */
const looks: Record<string, Omit<Looks, 'hair'> & { hair?: string }> = {
  'Tendai Moyo': { skin: '#6B4129', style: 'short', clothes: '#2F6690', ground: '#FFD9A0', beard: true },
  'Rudo Chikafu': { skin: '#7A4A30', style: 'bun', clothes: '#D1495B', ground: '#B8E4DC' },
  'Farai Mutasa': { skin: '#5F3823', style: 'shaved', clothes: '#F4D35E', ground: '#A9D6E5' },
  'Nyasha Dube': { skin: '#8A5636', style: 'curls', clothes: '#0F8B8D', ground: '#FBD5C5' },
  'Tafadzwa Sibanda': {
    skin: '#5A3420',
    style: 'shaved',
    clothes: '#4F772D',
    ground: '#E9E4C9',
    beard: true,
  },
  'Chipo Marufu': { skin: '#7A4A30', style: 'bob', clothes: '#9A4C95', ground: '#D7E7F5', glasses: true },
  'Kudzai Nhamo': { skin: '#6B4129', style: 'curls', clothes: '#355070', ground: '#F7C8B4', glasses: true },
  'Rumbidzai Gumbo': { skin: '#5F3823', style: 'long', clothes: '#EDF2F4', ground: '#8FC1D4' },
  'Takudzwa Zhou': { skin: '#8A5636', style: 'short', clothes: '#17141A', ground: '#F6C6D0' },
  'Vimbai Makoni': {
    skin: '#6B4129',
    style: 'scarf',
    hair: '#C8553D',
    clothes: '#3D5A80',
    ground: '#FCE1C4',
  },
  'Thabo Ndlovu': { skin: '#5A3420', style: 'short', clothes: '#6B705C', ground: '#D8E2B8', beard: true },
  'Nomsa Khumalo': {
    skin: '#7A4A30',
    style: 'scarf',
    hair: '#F2A541',
    clothes: '#90323D',
    ground: '#E0D4F0',
  },
  'Sipho Ncube': { skin: '#5F3823', style: 'short', clothes: '#433A72', ground: '#F1D6C0', glasses: true },
  'Thandiwe Nkomo': { skin: '#8A5636', style: 'bun', clothes: '#E07A5F', ground: '#BFD7C6' },
  'Bongani Mpofu': { skin: '#6B4129', style: 'shaved', clothes: '#7B9E87', ground: '#F4E3B2', beard: true },
}

async function main() {
  const lines = await Promise.all(
    Object.entries(looks).map(async ([name, one]) => {
      // The default hair colour comes before the spread, so an entry's own value wins: 'Vimbai
      // Makoni' keeps '#C8553D' for her scarf, while 'Tendai Moyo' gets '#1B1310'.
      const picture = await sharp(Buffer.from(portrait({ hair: '#1B1310', ...one })))
        .webp({ quality: 60, effort: 6 })
        .toBuffer()
      // The name goes between single quotes as it is, so names in the table have to do without
      // apostrophes.
      return `  '${name}':\n    '${picture.toString('base64')}',\n`
    }),
  )
  // The path is resolved against the working directory, so the script has to be run from the root
  // of the repository. The whole module is replaced, and edits made in it by hand are lost.
  writeFileSync(
    path.resolve('supabase/functions/create-sample-users/portraits.ts'),
    `/** Drawn by scripts/samples/portraits.ts: WebP pictures as base64, by their member's name. */\nexport const portraits: Record<string, string> = {\n${lines.join('')}}\n`,
  )
}
void main()
