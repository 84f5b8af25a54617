import { View } from 'react-native'
import { Card } from './Card'
import { space } from './metrics'
import { Skeleton } from './Skeleton'

/** Stands in the place of a `CoupleCard` until it is known whether there is one. */
export const ExpectedCouple = () => (
  <Card title="Relationship Status">
    <View style={{ alignItems: 'center', gap: space.l, paddingVertical: space.xl }}>
      <Skeleton width={104} height={104} round />
      <Skeleton width="60%" height={28} />
      <Skeleton width="40%" />
    </View>
  </Card>
)
