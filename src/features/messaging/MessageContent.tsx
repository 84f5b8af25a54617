/*
 * Turns one message into the parts inside its bubble. The answered story comes first, then a
 * picture, sticker or document, then the text. The parts are tested independently, so an answer to
 * a story can carry an attachment and text too, and a message whose kind lacks its URL simply
 * shows what is left. The bubble itself and its colours belong to the caller.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { StatusPreviewAttachment } from '#/features/stories/StatusPreviewAttachment'
import type { Message } from '#/state/records'
import { externalLink } from '#/ui/externalLink'
import { Icon } from '#/ui/Icon'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { PictureViewer } from './PictureViewer'

interface Props {
  message: Message
  /** Of the text on its bubble. */
  color: string
  linkColor: string
}

/** What a bubble holds: the attachment by its kind, then the text. */
export function MessageContent({ message, color, linkColor }: Props) {
  const { messageType, mediaUrl, documentUrl, documentName, content } = message
  // The text is left out when it is blank or repeats the name of the document: "plan.pdf" sent
  // with the text "plan.pdf" shows it once, while the text "See page 2" stands below the link. A
  // document without a name is labelled "Document".
  return (
    <>
      {message.statusPreviewUrl && (
        // Only a story's owner gets answers to it.
        <StatusPreviewAttachment
          mediaPath={message.statusPreviewUrl}
          ownerId={message.receiverId}
          color={color}
        />
      )}
      {messageType === 'image' && mediaUrl && <Picture uri={mediaUrl} />}
      {messageType === 'sticker' && mediaUrl && (
        <Photo uri={mediaUrl} label="Sticker" contentFit="contain" style={styles.sticker} />
      )}
      {messageType === 'document' && documentUrl && (
        <View style={styles.document}>
          <Icon name="document-text-outline" size={22} color={color} />
          <Text
            variant="strong"
            {...externalLink(documentUrl)}
            style={[styles.name, { color, textDecorationLine: 'underline' }]}
          >
            {documentName || 'Document'}
          </Text>
        </View>
      )}
      {/* A document that was sent alone has its name for a text. */}
      {content.trim() !== '' && !(messageType === 'document' && content === documentName) && (
        <LinkifiedText style={[styles.text, { color }]} linkStyle={{ color: linkColor }}>
          {content}
        </LinkifiedText>
      )}
    </>
  )
}

/**
 * Holds its own open state, so opening one picture redraws no other part of the message. The
 * viewer is mounted just while it is open. The photo has an empty label because the pressable
 * around it already says what it does.
 */
function Picture({ uri }: { uri: string }) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <Touchable aria-label="Open picture" onPress={() => setOpen(true)}>
        <Photo uri={uri} label="" style={styles.picture} />
      </Touchable>
      {open && <PictureViewer uri={uri} onClose={() => setOpen(false)} />}
    </>
  )
}

/**
 * In a bubble narrower than 250 the picture shrinks in width and keeps its height of 200.
 */
const styles = StyleSheet.create({
  picture: { width: 250, maxWidth: '100%', height: 200, borderRadius: radius.m },
  sticker: { width: 120, height: 120, backgroundColor: 'transparent' },
  document: { flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: 32 },
  name: { flexShrink: 1 },
  text: { flexShrink: 1 },
})
