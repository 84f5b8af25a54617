import { router } from 'expo-router'
import { Button } from '#/ui/Button'
import { useRouteExists } from '#/ui/useRouteExists'

/** The way from a card to its screen, at the card's corner. */
export function EntryLink({ title, path }: { title: string; path: string }) {
  const exists = useRouteExists()
  if (!exists(path)) return null
  return (
    <Button
      title={title}
      variant="plain"
      size="small"
      trailingIcon="chevron-forward"
      onPress={() => router.push(path)}
      style={{ marginRight: -12, paddingHorizontal: 12 }}
    />
  )
}
