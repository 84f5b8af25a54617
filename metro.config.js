const path = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// The router's own record of the browser's history loses its place when somebody goes back, and then builds every
// screen anew.
const browserHistory = path.join(__dirname, 'src/features/shell/browserHistory.ts')

config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && name === './createMemoryHistory' && context.originModulePath.includes('expo-router')
    ? { type: 'sourceFile', filePath: browserHistory }
    : context.resolveRequest(context, name, platform)

module.exports = config
