import { Text } from 'react-native'

export function LandingScreen() {
  return <Text>Tethervow</Text>
}
