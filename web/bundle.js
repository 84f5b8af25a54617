const path = require('node:path')
const { build } = require('esbuild')

/**
 * Writes the web server as one file that needs no packages.
 * @param {string} outfile
 */
exports.bundleServer = outfile =>
  build({
    entryPoints: [path.join(__dirname, 'server.ts')],
    outfile,
    bundle: true,
    platform: 'node',
    target: 'node20',
    minifySyntax: true,
    minifyWhitespace: true,
    // So that an error still says where it happened.
    lineLimit: 120,
    logLevel: 'warning',
  })
