/*
 * Draws a link to the registry's disclaimer for as long as an active document with that slug
 * exists. The query decides among three outcomes: a placeholder while it is pending, nothing when
 * there is no document or loading failed, and otherwise the banner.
 */
import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { supabase } from '#/lib/supabase'
import { Icon } from '#/ui/Icon'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { mix, useTheme } from '#/ui/theme'

const SLUG = 'public-registry-disclaimer'

async function loadDisclaimerDocument() {
  // The slug is all that the link needs. No match gives null without an error, whereas more than
  // one match is an error to maybeSingle.
  const { data, error } = await supabase
    .from('legal_documents')
    .select('slug')
    .match({ slug: SLUG, is_active: true })
    .maybeSingle()
  if (error) {
    console.error('Failed to load disclaimer document:', error.message)
    // Thrown so that the query counts as failed. A returned null would be kept as the answer that
    // there is no document, and with an endless staleTime it would not go stale.
    throw error
  }
  return data
}

/** What the registry rests on, and the way to the document that says it in full, while there is one. */
export function Disclaimer() {
  const { tones } = useTheme()
  const { data, isPending } = useQuery({
    queryKey: ['registry disclaimer'],
    queryFn: loadDisclaimerDocument,
    staleTime: Number.POSITIVE_INFINITY,
  })
  // Has the banner's minimum height, so the content below hardly moves when the banner takes its
  // place.
  if (isPending) return <Skeleton height={TOUCH} />
  // Covers null for no document and undefined after a failed load.
  if (!data) return null
  return (
    <Touchable
      role="link"
      onPress={() => router.push(`/legal/${data.slug}`)}
      style={[styles.banner, { backgroundColor: tones.primary.tint }]}
      activeStyle={{ backgroundColor: mix(tones.primary.tint, tones.primary.text, 0.08) }}
    >
      <Icon name="alert-circle-outline" size={20} color={tones.primary.text} />
      <Text variant="caption" style={styles.text}>
        Search results are based on user-submitted information and confirmations.
      </Text>
      <Icon name="chevron-forward" size={16} color={tones.primary.text} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: TOUCH,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.m,
  },
  text: { flex: 1 },
})
