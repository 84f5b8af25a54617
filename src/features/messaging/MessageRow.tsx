/*
 * Draws one entry of a chat from top to bottom: the day, a warning, the author's name, the bubble,
 * and what went wrong if it wasn't sent. The list decides who wrote it and whether it follows on
 * from the one before; this only turns that into looks and actions. Deleting starts in Holdable
 * and goes through handleDeleteMessage, which is also given the way to open the report dialog kept
 * in this row. Unsent messages take another path, with retry and discard in NotSent.
 */
import { memo, useState } from 'react'
import { View } from 'react-native'
import { emergencyServices, isCrisis } from '#/lib/assistant/fallback'
import type { Outgoing } from '#/state/messaging/outbox'
import type { HelpingProfessional } from '#/state/professionals/conversationProfessionals'
import { type MessageWarning, messagePreview } from '#/state/records'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { column, radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { ReportContentModal } from '#/ui/ReportContentModal'
import { Spoken } from '#/ui/Spoken'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'
import { type Rating, RatingButtons, Thinking } from './AssistantParts'
import type { ChatEntry } from './chatEntries'
import { handleDeleteMessage } from './deleteMessage'
import { Holdable } from './Holdable'
import { MessageContent } from './MessageContent'
import { clockTime } from './times'
import { WarningCard } from './WarningCard'

interface Props extends ChatEntry {
  partnerName: string
  warning: MessageWarning | undefined
  byAssistant: boolean
  /** Its author, if they helped here as a professional. */
  professional: HelpingProfessional | undefined
  /** What the member thinks of it, if the assistant wrote it. */
  rating: Rating | undefined
  /**
   * Takes the message's id, so one function can serve all rows. A closure made for each row would
   * be new on every render of the list and would defeat the memo.
   */
  onRate: (messageId: string, rating: Rating) => void
}

/** Drawn again only when something of it has changed, since a chat can have thousands. */
export const MessageRow = memo(function MessageRow({
  message,
  own,
  concernsMember,
  day,
  follows,
  thinking,
  partnerName,
  warning,
  byAssistant,
  professional,
  rating,
  onRate,
}: Props) {
  const styles = useStyles()
  const { colors, tones } = useTheme()
  const [isReporting, setReporting] = useState(false)
  // Having the field at all marks a message from the outbox, whatever its value: with failed false
  // it reads "Sending...", with failed true it shows its time and the "Not sent" line.
  const unsent = 'failed' in message ? message : undefined
  const color = own ? colors.text.white : colors.text.primary
  // The order matters: own messages win, then the assistant, then a professional, and the partner
  // is what remains.
  const author = own ? 'You' : byAssistant ? 'Tethervow AI' : (professional?.name ?? partnerName)
  // True when the name is already written above the bubble. Otherwise the bubble holds it as
  // Spoken text: the assistant's first message in a run has its visible label, while the second
  // has none and gets "Tethervow AI:" spoken instead.
  const isNamed = !follows && (byAssistant || professional !== undefined)
  // Names this message in the labels of its buttons; 40 characters are enough to tell several
  // apart without reading out a long text.
  const start = messagePreview(message).slice(0, 40)

  // Without onDelete there is nothing to hold for, which is the case for a message that is unsent,
  // still being thought about or not the member's concern. Anything but plain text counts as
  // having parts, because a picture, a link to a document or a story must stay reachable by itself
  // inside the Holdable.
  return (
    <View style={[styles.row, follows && styles.following]}>
      {day && (
        <View style={styles.day}>
          <Text variant="caption" color="secondary">
            {day}
          </Text>
        </View>
      )}
      {warning && <WarningCard warning={warning} />}
      {byAssistant && !follows && (
        <Text variant="label" color="secondary">
          Tethervow AI
        </Text>
      )}
      {professional && !follows && (
        <View style={styles.author}>
          <Text variant="label" color="secondary">
            {professional.name}
          </Text>
          {professional.role && (
            <Badge title={professional.role} icon="shield-checkmark-outline" tone="success" />
          )}
        </View>
      )}
      <Holdable
        onDelete={
          unsent || thinking || !concernsMember
            ? undefined
            : () => handleDeleteMessage(message, () => setReporting(true))
        }
        about={start}
        hasParts={message.messageType !== 'text' || Boolean(message.statusPreviewUrl)}
        style={[styles.line, own && styles.ownLine]}
      >
        <View
          style={[
            styles.bubble,
            own && styles.own,
            professional && styles.professional,
            (message.messageType !== 'text' || message.statusPreviewUrl) && styles.stacked,
          ]}
        >
          {thinking ? (
            <Thinking />
          ) : (
            <>
              {!isNamed && <Spoken text={`${author}:`} />}
              <MessageContent message={message} color={color} linkColor={own ? color : tones.primary.text} />
              <View style={styles.foot}>
                <Text variant="caption" color={own ? 'white' : 'secondary'}>
                  {unsent && !unsent.failed ? 'Sending...' : clockTime(message.createdAt)}
                </Text>
                {byAssistant && concernsMember && (
                  <RatingButtons
                    about={start}
                    rating={rating}
                    onRate={chosen => onRate(message.id, chosen)}
                  />
                )}
              </View>
            </>
          )}
        </View>
      </Holdable>
      {unsent?.failed && <NotSent message={unsent} />}
      {isReporting && (
        <ReportContentModal
          visible
          contentType="message"
          contentId={message.id}
          reportedUserId={message.senderId}
          onReport={useApp.getState().reportContent}
          onClose={() => setReporting(false)}
        />
      )}
    </View>
  )
})

/**
 * Offers to send a failed message again or to drop it, both by its id in the outbox. If it was
 * meant for the assistant and isCrisis recognises its text, the emergency services are shown right
 * here, since no reply will come to point to them.
 */
function NotSent({ message: { id, conversationId, content } }: { message: Outgoing }) {
  const styles = useStyles()
  const { repostMessage, discardUnsentMessage } = useApp.getState()
  const withAssistant = useApp(state => state.getConversation(conversationId)?.withAssistant)
  return (
    <>
      <View role="status" style={styles.notSent}>
        <Text variant="small" color="on-danger">
          Not sent
        </Text>
        <Button title="Try again" variant="plain" size="small" onPress={() => repostMessage(id)} />
        <Button
          title="Delete"
          variant="plain"
          tone="danger"
          size="small"
          onPress={() => discardUnsentMessage(id)}
        />
      </View>
      {/* The assistant can't say it without a connection. */}
      {withAssistant && isCrisis(content) && <Notice tone="danger">{emergencyServices(content)}</Notice>}
    </>
  )
}

/**
 * The bubble's styles are applied in the order bubble, own, professional, stacked, and a later one
 * wins. So own rounds the lower left corner again and sharpens the lower right one instead, and
 * professional replaces the background with its tint. A message that follows on has 3 above it
 * instead of space.m, which draws a run together. In foot the automatic left margin pushes the
 * time to the far end of its line.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  row: {
    width: '100%',
    maxWidth: column.regular,
    alignSelf: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingTop: space.m,
  },
  following: { paddingTop: 3 },
  day: {
    alignSelf: 'center',
    marginVertical: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderRadius: radius.round,
    backgroundColor: tones.surface,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  ownLine: { flexDirection: 'row-reverse' },
  // The time stands behind the last words where there is room, else below them.
  bubble: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    flexShrink: 1,
    maxWidth: '85%',
    columnGap: space.m,
    rowGap: space.xs,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderWidth: 1,
    borderColor: colors.border.light,
    borderRadius: radius.l,
    borderBottomLeftRadius: space.xs,
    backgroundColor: tones.surface,
  },
  own: {
    borderColor: tones.primary.fill,
    borderBottomLeftRadius: radius.l,
    borderBottomRightRadius: space.xs,
    backgroundColor: tones.primary.fill,
  },
  professional: {
    borderLeftWidth: 4,
    borderLeftColor: tones.success.fill,
    backgroundColor: tones.success.tint,
  },
  author: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  stacked: { flexDirection: 'column', flexWrap: 'nowrap' },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-end',
    gap: space.xs,
    marginLeft: 'auto',
  },
  notSent: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-end',
    paddingLeft: space.m,
    borderRadius: radius.m,
    backgroundColor: tones.surface,
  },
}))
