/*
 * Goes through a folder, dist unless another is named, and puts a .br and a .gz copy beside each
 * matching file of 1024 bytes or more.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'

/**
 * The copies end in .br and .gz, which this does not match, so a second run writes them anew and
 * does not compress them again.
 */
const WORTH_IT = /\.(html|js|css|json|svg|ico|ttf|wasm)$/

/** Writes compressed copies beside the files of an exported app, so that the server never compresses. */
async function compress(folder: string) {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(file => WORTH_IT.test(file))
  await Promise.all(
    files.map(async file => {
      const target = path.join(folder, file)
      const content = readFileSync(target)
      if (content.length < 1024) return
      const quality = { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }
      writeFileSync(`${target}.br`, await promisify(brotliCompress)(content, quality))
      writeFileSync(`${target}.gz`, await promisify(gzip)(content))
    }),
  )
}

void compress(path.resolve(process.argv[2] ?? 'dist'))
