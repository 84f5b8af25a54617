import { share } from '#/state/publishing/sharing'
import { useApp } from '#/state/store'

/** Shares a post or reel that the shared state need not hold. */
export async function sharePublication(
  kind: 'post' | 'reel',
  item: { id: string; text: string; author: string },
) {
  if (await share({ kind, ...item })) await useApp.getState().logActivity(`share_${kind}`, kind, item.id)
}
