import type { ReactNode } from 'react'
import { View } from 'react-native'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

/** "Type: Married". */
export const Fact = ({ name, value }: { name: string; value: string }) => (
  <Text variant="small" color="secondary">
    {name}{' '}
    <Text variant="small" style={{ fontWeight: '600' }}>
      {value}
    </Text>
  </Text>
)

/** Short ones, side by side as far as there is room. */
export const Facts = ({ children }: { children: ReactNode }) => (
  <View style={{ flexDirection: 'row', flexWrap: 'wrap', columnGap: space.l, rowGap: space.xs }}>
    {children}
  </View>
)
