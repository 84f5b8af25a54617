import { renderToStaticMarkup } from 'react-dom/server'
import { AppRegistry, Dimensions } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { LandingScreen } from '#/features/session/LandingScreen'

const Drawing = () => (
  <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
    <LandingScreen />
  </SafeAreaInsetsContext>
)

AppRegistry.registerComponent('landing', () => Drawing)

// What React Native Web offers a server, and React Native's types don't know.
const { getApplication } = AppRegistry as unknown as {
  getApplication(name: string): { element: React.ReactElement; getStyleElement(): React.ReactElement }
}

/** The landing screen as it stands in a window of that width, and the style sheet of everything drawn so far. */
export function drawLanding(width: number) {
  const window = { width, height: 800, scale: 1, fontScale: 1 }
  Dimensions.set({ window, screen: window })
  const { element, getStyleElement } = getApplication('landing')
  const markup = renderToStaticMarkup(element)
  return { markup, styles: renderToStaticMarkup(getStyleElement()) }
}
