/**
 * Compiles files for Jest with esbuild into CommonJS, choosing the loader by file ending; the
 * cache key changes with esbuild's version, the path or the source.
 */
const { createHash } = require('node:crypto')
const { transformSync, version } = require('esbuild')

/** Server code has nothing that needs Babel. */
module.exports = {
  getCacheKey: (source, file) =>
    createHash('sha256').update(version).update(file).update(source).digest('hex'),
  process(source, file) {
    const { code } = transformSync(source, {
      sourcefile: file,
      loader: file.endsWith('x') ? 'tsx' : /\.ts$/.test(file) ? 'ts' : 'js',
      format: 'cjs',
      target: 'node20',
      sourcemap: 'inline',
    })
    return { code }
  },
}
