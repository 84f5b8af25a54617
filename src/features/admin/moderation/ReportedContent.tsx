import { ReviewedMedia } from '#/features/admin/ReviewedMedia'
import type { Json } from '#/lib/database.types'
import { dateAndTime } from '#/lib/dates'
import { isVideo } from '#/lib/isVideo'
import { externalLink } from '#/ui/externalLink'
import { Notice } from '#/ui/Notice'
import { Text } from '#/ui/Text'

/** What the backend kept of it when it was reported. */
interface Snapshot {
  text?: string | null
  files?: string[] | null
  /** Of a document. */
  name?: string | null
  written_at?: string
}

interface Props {
  snapshot: Json | null
  author: string
}

/** What was reported, as it was then. Nothing once the case no longer needs it. */
export function ReportedContent({ snapshot, author }: Props) {
  if (!snapshot) return null
  const { text, files, name, written_at } = snapshot as Snapshot
  const shown = files ?? []
  const documents = name ? shown : []
  const media = name ? [] : shown
  return (
    <Notice
      tone="neutral"
      icon="document-text-outline"
      title={written_at ? `Written ${dateAndTime(written_at)}` : 'When it was reported'}
    >
      {text ? <Text>{text}</Text> : null}
      <ReviewedMedia
        photos={media.filter(url => !isVideo(url))}
        videos={media.filter(isVideo)}
        author={author}
      />
      {documents.map(url => (
        <Text key={url} {...externalLink(url)} color="on-primary" style={{ textDecorationLine: 'underline' }}>
          {name}
        </Text>
      ))}
    </Notice>
  )
}
