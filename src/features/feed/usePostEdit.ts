/*
 * Holds the draft of one post and carries it from opening to saving. Saving uploads new files
 * first and updates the post only when all addresses are there. A failure reported by either step
 * leaves the draft open for another try.
 */
import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { alertFailure } from '#/state/alertFailure'
import type { Post } from '#/state/records'
import { useApp } from '#/state/store'
import { type Attachment, mediaTypeOf, pickAttachments, uploadAttachments } from './attachment'

export interface PostEdit {
  postId: string
  text: string
  media: Attachment[]
}

/** The post that its author is changing, one at a time. Held by the feed, so that scrolling loses nothing. */
export function usePostEdit() {
  const editPost = useApp(state => state.editPost)
  const [edit, setEdit] = useState<PostEdit | null>(null)
  const [isSaving, setSaving] = useState(false)

  // A draft that was cancelled is null and stays null, so a late change can't bring it back.
  const change = (changes: Partial<PostEdit>) => setEdit(before => before && { ...before, ...changes })

  const handlePickMedia = async () => {
    const picked = await pickAttachments()
    // Added to the draft as it is once the picker closes, not as it was when it opened.
    setEdit(before => before && { ...before, media: [...before.media, ...picked] })
  }

  const save = async ({ postId, text, media }: PostEdit) => {
    let urls: string[]
    try {
      urls = await uploadAttachments(media)
    } catch (error) {
      return alertFailure(reasonOf(error, 'Failed to upload media. Please try again.'))
    }
    if (!(await editPost(postId, text, urls, mediaTypeOf(media)))) {
      return alertFailure('Failed to update post')
    }
    // Another post may have been opened during the save; its draft is left alone.
    setEdit(before => (before?.postId === postId ? null : before))
    alert('Success', 'Post updated successfully')
  }

  const handleSaveEdit = async () => {
    if (!edit || !useApp.getState().posts.some(({ id }) => id === edit.postId)) return
    setSaving(true)
    await save(edit)
    setSaving(false)
  }

  return {
    edit,
    isSaving,
    // Addresses are strings, which uploadAttachments passes through without sending them again.
    begin: (post: Post) => setEdit({ postId: post.id, text: post.content, media: post.mediaUrls }),
    change,
    cancel: () => setEdit(null),
    handlePickMedia,
    handleSaveEdit,
  }
}

export type PostEditing = ReturnType<typeof usePostEdit>
