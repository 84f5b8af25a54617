// Plain JavaScript, as the start asks before any package is installed.
const { createHash } = require('node:crypto')
const { accessSync, constants, mkdirSync, realpathSync } = require('node:fs')
const { createServer } = require('node:net')
const { CannotStart } = require('./cannotStart')

/**
 * Keeps a data folder for this process alone, and answers with a function that lets go of it. What is held is a name of
 * the system's, which ends with its process, however that ends.
 *
 * @param {string} folder
 * @returns {Promise<() => void>}
 */
exports.holdDataFolder = async folder => {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  accessSync(folder, constants.W_OK)
  // Only Linux has such names.
  if (process.platform !== 'linux') return () => {}
  const name = createHash('sha256').update(realpathSync(folder)).digest('hex')
  const holder = createServer(socket => socket.destroy()).unref()
  await new Promise((resolve, reject) => {
    holder.once('error', error => {
      const inUse = `Another server already uses the data folder ${folder}. Stop it first, or choose another folder with DATA_DIR.`
      reject(error.code === 'EADDRINUSE' ? new CannotStart(inUse) : error)
    })
    holder.listen(`\0data-folder-${name}`, resolve)
  })
  return () => holder.close()
}
