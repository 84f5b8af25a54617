/*
 * Shows a single post opened by its id from the route, with media, text, reactions and comments,
 * and a comment field for members. The id goes with `readPost` into useSharedItem, and
 * SharedItemScreen hands the loaded post to the child function. The screen owns the refs to the
 * scroll view and the text field, so that the comment button can lead to the field and a stored
 * comment can be brought into view. The comment list and the composer both call useSharedComments
 * with the same id and so share one cached query: a refetch in the composer also updates the list.
 */
import { useLocalSearchParams } from 'expo-router'
import { useRef, useState } from 'react'
import { type ScrollView, StyleSheet, type TextInput, useWindowDimensions, View } from 'react-native'
import { sayNotAdded } from '#/features/comments/sayNotAdded'
import { Reactions } from '#/features/links/Reactions'
import { SharedItemScreen } from '#/features/links/SharedItemScreen'
import { useMember, useReactions } from '#/features/links/useReactions'
import { useSharedItem } from '#/features/links/useSharedItem'
import { isVideo } from '#/lib/isVideo'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { ComposerField } from '#/ui/ComposerField'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Video } from '#/ui/Video'
import { SharedComments } from './SharedComments'
import { readPost, type SharedPost, useSharedComments } from './sharedPost'

/**
 * Smallest window width for media and text side by side: at 600 there are two columns, at 599 one.
 */
const TWO_COLUMNS = 600
const MOST_MEDIA = 6
const LONGEST_COMMENT = 2000

/** One post from a shared link, for members and visitors. */
export function PostDeepLinkScreen() {
  const params = useLocalSearchParams<{ postId: string }>()
  // A missing parameter becomes an empty id, so the hooks below get a string in either case.
  const id = params.postId?.trim() ?? ''
  const query = useSharedItem('post', id, readPost)
  const isMember = useMember() !== undefined
  const hasRoom = useWindowDimensions().width >= TWO_COLUMNS
  // Until the post is there the length is undefined, which is not 0, so a large window starts out
  // wide and goes back to one column only when the post turns out to have no media.
  const isWide = hasRoom && query.data?.media.length !== 0
  const scroll = useRef<ScrollView>(null)
  const composer = useRef<TextInput>(null)

  // Comments run from oldest to newest, so the latest one stands at the end.
  const showNewest = () => scroll.current?.scrollToEnd()

  return (
    <SharedItemScreen
      kind="post"
      id={id}
      query={query}
      width={isWide ? 'wide' : 'regular'}
      scroll={scroll}
      isFooterBeside={isWide}
      footer={isMember && <Composer postId={id} field={composer} onAdded={showNewest} />}
    >
      {post => (
        <View style={isWide && styles.columns}>
          <SharedMedia post={post} isWide={isWide} />
          <View style={styles.column}>
            <PostText
              post={post}
              onComment={() => {
                showNewest()
                // A visitor has no composer in the footer, so the ref is null and the press only
                // scrolls.
                composer.current?.focus()
              }}
            />
            <SharedComments postId={id} />
          </View>
        </View>
      )}
    </SharedItemScreen>
  )
}

/**
 * `||` and not `??`, so that an empty name becomes 'User' just as a missing author does.
 */
const nameOf = ({ author }: SharedPost) => author?.full_name || 'User'

/**
 * useReactions is called in the middle of the JSX but is still a hook: it has to run on every
 * render, so it must not move into a condition like the one around the content.
 */
const PostText = ({ post, onComment }: { post: SharedPost; onComment: () => void }) => (
  <Card>
    <ListRow
      title={nameOf(post)}
      leading={<Avatar name={nameOf(post)} uri={post.author?.profile_picture} />}
    />
    {post.content ? <LinkifiedText>{post.content}</LinkifiedText> : null}
    <Reactions
      kind="post"
      item={{ id: post.id, text: post.content ?? '', author: nameOf(post) }}
      reactions={useReactions('post', post.id)}
      onComment={onComment}
    />
  </Card>
)

function SharedMedia({ post, isWide }: { post: SharedPost; isWide: boolean }) {
  // Of eight files the first six are drawn. The cut comes before the count below, so the layout
  // follows what is really shown.
  const urls = post.media.slice(0, MOST_MEDIA)
  if (urls.length === 0) return null
  // A lone file in the wide layout takes the full width of its column, up to 400 high, and a photo
  // is then fitted in whole. In the other cases photos are cropped to square tiles.
  const isWhole = isWide && urls.length === 1
  return (
    <View style={[styles.media, isWide && styles.column]}>
      {urls.map((url, index) => {
        const label = `${isVideo(url) ? 'Video' : 'Photo'} ${index + 1} by ${nameOf(post)}`
        const style = [styles.tile, isWhole && styles.whole]
        return isVideo(url) ? (
          <Video key={url} uri={url} label={label} style={style} />
        ) : (
          <Photo key={url} uri={url} label={label} contentFit={isWhole ? 'contain' : 'cover'} style={style} />
        )
      })}
    </View>
  )
}

interface ComposerProps {
  postId: string
  field: React.Ref<TextInput>
  onAdded: () => void
}

function Composer({ postId, field, onAdded }: ComposerProps) {
  const addComment = useApp(state => state.addComment)
  const { countComment } = useReactions('post', postId)
  const { refetch } = useSharedComments(postId)
  const [text, setText] = useState('')
  const [isSending, setSending] = useState(false)

  // Stores the comment first and touches the field only once that has worked. The field stays busy
  // until the reload is over, not just until the comment is stored.
  const send = async () => {
    setSending(true)
    // What wasn't stored stays where it was written.
    if (await addComment(postId, text.trim())) {
      setText('')
      countComment()
      // Awaited before `onAdded`, because the new comment enters the list with this reload;
      // scrolling earlier would stop at the old end.
      await refetch()
      onAdded()
    } else sayNotAdded()
    setSending(false)
  }
  return (
    <View style={styles.composer}>
      <ComposerField
        ref={field}
        label="Write a comment..."
        placeholder="Write a comment..."
        maxLength={LONGEST_COMMENT}
        value={text}
        onChange={setText}
        onSend={send}
        busy={isSending}
      />
    </View>
  )
}

/**
 * A basis of 45% puts two tiles on a row, since a third would need 135%; growing then fills what
 * is left. `whole` raises the basis to 100% for a single file.
 */
const styles = StyleSheet.create({
  columns: { flexDirection: 'row', alignItems: 'flex-start', gap: space.l },
  column: { flex: 1, gap: space.l },
  media: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, marginBottom: space.l },
  tile: { flexGrow: 1, flexBasis: '45%', aspectRatio: 1, borderRadius: radius.m, overflow: 'hidden' },
  whole: { flexBasis: '100%', maxHeight: 400 },
  composer: { flexDirection: 'row', marginBottom: space.m },
})
