import { Link, Stack } from 'expo-router'
import { Text, View } from 'react-native'

export function NotFoundScreen() {
  return (
    <View>
      <Stack.Screen options={{ title: 'Page not found' }} />
      <Text>This page doesn't exist.</Text>
      <Link href="/">
        <Text>Go to home</Text>
      </Link>
    </View>
  )
}
