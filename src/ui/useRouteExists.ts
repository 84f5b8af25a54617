import { type SitemapType, useSitemap } from 'expo-router'

const pathsOf = (page: SitemapType): string[] => [String(page.href), ...page.children.flatMap(pathsOf)]

/** "/profile/[userId]" takes "/profile/7". */
function leadsTo(route: string, path: string) {
  const parts = route.split('/')
  const asked = path.split('/')
  return (
    parts.length === asked.length &&
    parts.every((part, index) => part.startsWith('[') || part === asked[index])
  )
}

/** Tells whether a path has a screen, so that nothing offers to open one that isn't there. */
export function useRouteExists() {
  const sitemap = useSitemap()
  const routes = sitemap ? pathsOf(sitemap) : []
  return (address: string) => {
    const [path = ''] = address.split('?')
    return routes.some(route => leadsTo(route, path))
  }
}
