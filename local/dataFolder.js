// Plain JavaScript, as the start asks before any package is installed.
const { createHash } = require('node:crypto')
const { mkdirSync, realpathSync } = require('node:fs')
const { createServer } = require('node:net')

/**
 * Keeps a data folder for this process alone and answers with a function that lets go of it, or with nothing when
 * another process has it. What is held is a name of the system's, which ends with its process, however that ends.
 *
 * @param {string} folder
 * @returns {Promise<(() => void) | undefined>}
 */
exports.holdDataFolder = async folder => {
  // Only Linux has such names.
  if (process.platform !== 'linux') return () => {}
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const name = createHash('sha256').update(realpathSync(folder)).digest('hex')
  const holder = createServer(socket => socket.destroy()).unref()
  const isFree = await new Promise((resolve, reject) => {
    holder.once('error', error => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error)))
    holder.listen(`\0data-folder-${name}`, () => resolve(true))
  })
  return isFree ? () => holder.close() : undefined
}

/** @param {string} folder */
exports.inUse = folder =>
  `Another server already uses the data folder ${folder}. Stop it first, or choose another folder with DATA_DIR.`
