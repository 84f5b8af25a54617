/*
 * Turns a stored credential document into a list row with a link that opens it. The stored url is
 * cut to a storage place, signed, passed through `reachable` and cached under that url. Until the
 * link arrives the row shows an ellipsis, and a failure replaces it with a short text.
 */
import { useQuery } from '@tanstack/react-query'
import { reachable } from '#/lib/reachable'
import { supabase } from '#/lib/supabase'
import { externalLink } from '#/ui/externalLink'
import { ListRow } from '#/ui/ListRow'
import { Text } from '#/ui/Text'
import { CREDENTIALS_BUCKET, type CredentialDocument } from './credentialDocuments'

/**
 * In seconds. The query holds a link fresh for 3600 - 300 = 3300 of them, so one reused from the
 * cache without a refetch has about five minutes left.
 */
const SIGNED_FOR_S = 3600

/** The place in the bucket. Old entries may hold a whole link that ends in it. */
const placeOf = (url: string) => url.slice(Math.max(0, url.lastIndexOf(`${CREDENTIALS_BUCKET}/`)))

/** A proof of somebody's credentials, and the way to open it for whoever may. */
export function CredentialFile({ document }: { document: CredentialDocument }) {
  const link = useQuery({
    queryKey: ['credential document', document.url],
    queryFn: async () => {
      const files = supabase.storage.from(CREDENTIALS_BUCKET)
      const { data, error } = await files.createSignedUrl(placeOf(document.url), SIGNED_FOR_S)
      // Storage hands errors back instead of throwing; without this throw `isError` would stay
      // false.
      if (error) throw error
      return reachable(data.signedUrl)
    },
    staleTime: (SIGNED_FOR_S - 300) * 1000,
  })
  const name = `${document.type.toUpperCase()} Document`
  return (
    <ListRow
      icon="document-text-outline"
      title={name}
      subtitle={
        <Text variant="caption" color="secondary" numberOfLines={1}>
          {document.url}
        </Text>
      }
      trailing={
        link.data ? (
          <Text variant="label" color="on-primary" aria-label={`Open ${name}`} {...externalLink(link.data)}>
            Open
          </Text>
        ) : (
          <Text variant="label" color="secondary">
            {link.isError ? "Can't be opened" : '…'}
          </Text>
        )
      }
    />
  )
}
