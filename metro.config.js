const path = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// Parts of the router that ours take the place of in browsers.
const own = name => path.join(__dirname, 'src/features/shell', name)
const replaced = {
  // Its record of the browser's history loses its place when somebody goes back, and then builds every screen anew.
  './createMemoryHistory': own('browserHistory.ts'),
  // It leaves a screen blank while its script is on the way.
  './views/SuspenseFallback': own('SuspenseFallback.tsx'),
}

// Its single modules ask for helpers in a way that this bundler doesn't answer. Its own bundle has them.
const pdfLib = path.join(__dirname, 'node_modules/pdf-lib/dist/pdf-lib.min.js')

// Lists that nobody animates as a whole, and that would bring their machinery to the first page.
const unused = ['./components/AnimatedFlatList', './components/AnimatedSectionList']

config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web' && unused.includes(name)) return { type: 'empty' }
  if (name === 'pdf-lib') return { type: 'sourceFile', filePath: pdfLib }
  return platform === 'web' && name in replaced && context.originModulePath.includes('expo-router')
    ? { type: 'sourceFile', filePath: replaced[name] }
    : context.resolveRequest(context, name, platform)
}

config.transformer.babelTransformerPath = path.join(__dirname, 'scripts/transformer.js')

// Modules run when they are first needed, which halves the time that a phone is busy at the start.
const { getTransformOptions } = config.transformer
config.transformer.getTransformOptions = async (...about) => {
  const options = await getTransformOptions?.(...about)
  return { ...options, transform: { ...options?.transform, inlineRequires: true } }
}

module.exports = config
