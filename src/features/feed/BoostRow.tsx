/*
 * Puts two buttons under a post: one to the ads page, one to make an advertisement of the post.
 * Their wording depends on whether the post is among the boosted ones, and without a route for
 * promoting there is no row at all.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { boost } from '#/features/publishing/PublicationMenu'
import { Button } from '#/ui/Button'
import { space } from '#/ui/metrics'
import { useRouteExists } from '#/ui/useRouteExists'
import { useBoostedPosts } from './useBoostedPosts'

/** Under members' own posts: making an advertisement of one, and how those do that run. */
export function BoostRow({ postId }: { postId: string }) {
  const exists = useRouteExists()
  const canBoost = exists('/ads/promote')
  // Undefined until the list is there, so the row starts with the wording for a post that is not
  // boosted.
  const isBoosted = useBoostedPosts(canBoost)?.includes(postId)
  // Has to stay below the hooks, which must run in the same order on every render. `canBoost` is
  // handed to `useBoostedPosts` as well, so that the hook knows when the row is not shown.
  if (!canBoost) return null
  return (
    <View style={styles.row}>
      <Button
        title={isBoosted ? 'See insights & ads' : 'See ads'}
        size="small"
        variant="outline"
        tone="neutral"
        onPress={() => router.push('/ads' as never)}
        style={styles.button}
      />
      <Button
        title={isBoosted ? 'Boost again' : 'Boost post'}
        size="small"
        variant="tinted"
        onPress={() => boost('post', postId)}
        style={styles.button}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.s, paddingHorizontal: space.l, paddingBottom: space.m },
  button: { flex: 1, paddingHorizontal: space.s },
})
