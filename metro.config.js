const path = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

const ours = name => ({ type: 'sourceFile', filePath: path.join(__dirname, 'src/features/shell', name) })
const isIn = name => context => context.originModulePath.includes(`/${name}/`)

/** Modules of packages in whose place others are taken, by the name under which the package asks for them. */
const replacements = [
  {
    // The router's record of the browser's history loses its place when somebody goes back, and then builds every
    // screen anew.
    name: './createMemoryHistory',
    platform: 'web',
    isMeant: isIn('expo-router'),
    by: ours('browserHistory.ts'),
  },
  {
    // The router's leaves a screen blank while its script is on the way.
    name: './views/SuspenseFallback',
    platform: 'web',
    isMeant: isIn('expo-router'),
    by: ours('SuspenseFallback.tsx'),
  },
  // Animated lists, which nobody uses, would bring their machinery to the first page.
  ...['./components/AnimatedFlatList', './components/AnimatedSectionList'].map(name => ({
    name,
    platform: 'web',
    isMeant: isIn('react-native-web'),
    by: { type: 'empty' },
  })),
  {
    // Its ES modules import `tslib` in a way that fails under Metro. The bundle that it brings has everything inside.
    name: 'pdf-lib',
    platform: 'web',
    isMeant: () => true,
    by: { type: 'sourceFile', filePath: path.join(__dirname, 'node_modules/pdf-lib/dist/pdf-lib.min.js') },
  },
]

const platforms = new Set()
const used = new Set()

config.resolver.resolveRequest = (context, name, platform) => {
  platforms.add(platform)
  const found = replacements.find(
    one => one.name === name && (one.platform ?? platform) === platform && one.isMeant(context),
  )
  if (!found) return context.resolveRequest(context, name, platform)
  used.add(found)
  return found.by
}

// An update of a package can move or rename a module. Its replacement would then be left out without a word.
process.on('exit', () => {
  if (!process.argv.includes('export')) return
  for (const one of replacements) {
    if (used.has(one) || (one.platform && !platforms.has(one.platform)) || !platforms.size) continue
    console.error(`metro.config.js replaces "${one.name}", but no module asks for it any more.`)
    process.exitCode = 1
  }
})

config.transformer.babelTransformerPath = path.join(__dirname, 'scripts/transformer.js')

// Modules run when they are first needed, which halves the time that a phone is busy at the start.
const { getTransformOptions } = config.transformer
config.transformer.getTransformOptions = async (...about) => {
  const options = await getTransformOptions?.(...about)
  return { ...options, transform: { ...options?.transform, inlineRequires: true } }
}

module.exports = config
