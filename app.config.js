const { existsSync } = require('node:fs')

// What depends on whom the app is built for; everything else stands in app.json.

const GOOGLE_SERVICES = './google-services.json'

/** The product's own https links open the app, once its web server vouches for it. */
function ownLinks(webUrl) {
  if (!webUrl?.startsWith('https://')) return []
  return [
    {
      action: 'VIEW',
      autoVerify: true,
      category: ['BROWSABLE', 'DEFAULT'],
      data: [{ scheme: 'https', host: new URL(webUrl).hostname }],
    },
  ]
}

module.exports = ({ config }) => ({
  ...config,
  android: {
    ...config.android,
    intentFilters: ownLinks(process.env.EXPO_PUBLIC_WEB_URL),
    ...(existsSync(GOOGLE_SERVICES) && { googleServicesFile: GOOGLE_SERVICES }),
  },
})
