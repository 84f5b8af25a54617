import { buildPostLink, buildReelLink } from '#/lib/links'
import { share } from '#/state/sharing'
import { useApp } from '#/state/store'

interface Publication {
  id: string
  text: string
  author: string
}

/** Shares a post or reel that the feed need not hold. */
export async function sharePublication(kind: 'post' | 'reel', { id, text, author }: Publication) {
  const links = kind === 'post' ? buildPostLink(id) : buildReelLink(id)
  if (await share({ kind, text, author, links })) {
    await useApp.getState().logActivity(`share_${kind}`, kind, id)
  }
}
