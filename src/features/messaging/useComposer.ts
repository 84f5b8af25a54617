/*
 * Holds the message being written and sends it. An attachment is first turned into message content
 * by `store`, which uploads pictures and documents; only then are the fields cleared, the message
 * handed to the shared state and `onSent` called. While an upload runs, `uploading` blocks further
 * sends.
 */
import { useState } from 'react'
import type { Draft } from '#/state/messaging/outbox'
import { useApp } from '#/state/store'
import { type Attachment, pickDocument, pickPicture, uploadDocument, uploadImage } from './attachments'

type Content = Pick<Draft, 'messageType' | 'mediaUrl' | 'documentUrl' | 'documentName' | 'stickerId'>

/** Stores what is attached; null, and the member knows, when that failed. */
async function store(conversationId: string, attachment: Attachment): Promise<Content | null> {
  // A sticker already has an address, so nothing is uploaded.
  if (attachment.kind === 'sticker') {
    return { messageType: 'sticker', mediaUrl: attachment.imageUrl, stickerId: attachment.id }
  }
  if (attachment.kind === 'image') {
    const mediaUrl = await uploadImage(conversationId, attachment.media)
    if (mediaUrl) return { messageType: 'image', mediaUrl }
  } else {
    const { uri, name } = attachment
    const documentUrl = await uploadDocument(conversationId, uri, name)
    if (documentUrl) return { messageType: 'document', documentUrl, documentName: name }
  }
  // Reached when an upload gave null; the upload helper has told the member by then.
  return null
}

/** The message that is being written: text, and one picture, document or sticker. */
export function useComposer(conversationId: string, receiverId: string, onSent: () => void) {
  const [text, setText] = useState('')
  const [attachment, setAttachment] = useState<Attachment | null>(null)
  const [uploading, setUploading] = useState(false)

  const handlePickImage = async () => {
    const media = await pickPicture({ crop: [4, 3] })
    // A cancelled or failed pick gives null and leaves an earlier attachment in place. A
    // successful one replaces it, whatever its kind.
    if (media) setAttachment({ kind: 'image', media })
  }
  const handlePickDocument = async () => {
    const document = await pickDocument()
    if (document) setAttachment(document)
  }

  const handleSend = async () => {
    const written = text.trim()
    // Text of nothing but spaces counts as empty, but an attachment may go without any text.
    if (uploading || (!written && !attachment)) return
    let content: Content | null = { messageType: 'text' }
    if (attachment) {
      setUploading(true)
      content = await store(conversationId, attachment)
      setUploading(false)
      // Text and attachment are still there after a failed upload, so the member can simply send
      // again.
      if (!content) return
    }
    setText('')
    setAttachment(null)
    // Not awaited, so the composer is free at once. A document sent without text carries its name
    // as `content`, say "plan.pdf"; a picture or sticker carries an empty string.
    void useApp.getState().postMessage({
      conversationId,
      receiverId,
      content: written || content.documentName || '',
      ...content,
    })
    onSent()
  }

  return {
    text,
    setText,
    attachment,
    attach: setAttachment,
    removeAttachment: () => setAttachment(null),
    uploading,
    handlePickImage,
    handlePickDocument,
    handleSend,
  }
}
