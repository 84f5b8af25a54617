// Plain JavaScript, as the start asks before any package is installed.
const { createServer } = require('node:net')

/**
 * Fails as listening would, but before anything else is done.
 *
 * @param {number} port
 * @returns {Promise<void>}
 */
exports.refuseUsedPort = port =>
  new Promise((resolve, reject) => {
    const probe = createServer()
    probe.once('error', reject)
    probe.listen(port, () => probe.close(() => resolve()))
  })
