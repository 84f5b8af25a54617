/*
 * Puts a bar over an assistant conversation and decides which of its sheets is open. Without a
 * session the bar offers a request; with one it shows who was asked, and may add a question about
 * asking somebody else or a button to rate an ended session. A suggestion from the app store leads
 * to the request sheet, either after the member confirms it or directly when it is already
 * accepted. Sheets that come up by themselves wait until the member has stopped typing, and
 * changes made in a sheet call reload so that the bar catches up.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { View } from 'react-native'
import { CRISIS_HELP, isCrisis } from '#/lib/assistant/fallback'
import type { HistoryEntry } from '#/lib/assistant/learnings'
import { wordsOfNeed } from '#/lib/assistant/offer'
import { alert, firstDialog, watchDialogs } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Icon } from '#/ui/Icon'
import { space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import {
  answerEscalation,
  type LiveSession,
  reloadLiveHelp,
  useLiveHelp,
  useLiveHelpChanges,
} from './liveHelp'
import { ProfessionalHelpSuggestionModal } from './ProfessionalHelpSuggestionModal'
import { RequestLiveHelpModal } from './RequestLiveHelpModal'
import { SessionManagementModal } from './SessionManagementModal'
import { SessionReviewModal } from './SessionReviewModal'

interface Props {
  conversationId: string
  memberId: string
  /** There is text in the field for the next message. */
  isWriting: boolean
}

/** Over a conversation with the assistant: the way to a person, and what there is to do once one is asked. */
export function LiveHelp({ conversationId, memberId, isWriting }: Props) {
  const styles = useStyles()
  const { session, unrated } = useLiveHelp(conversationId)
  // 'request', 'review', or the id of the session that is being managed: its sheet goes with it.
  const [open, setOpen] = useState<string | null>(null)
  // The kind of professional that the request begins with.
  const [wanted, setWanted] = useState<string>()
  // Runs beside useLiveHelp for the same conversation, so both have to be given the same id.
  useLiveHelpChanges(conversationId)
  const suggested = useApp(state => state.suggestedHelp[conversationId])
  const { forgetSuggestedHelp } = useApp.getState()
  // Nobody needs the offer once somebody is asked, nor later on.
  useEffect(() => {
    // Clears the stored offer as soon as a session exists. Left in the store, it would come up
    // again once that session is gone.
    if (session && suggested) useApp.getState().forgetSuggestedHelp(conversationId)
  }, [session, suggested, conversationId])
  // True once typing has paused; the suggestion, the accepted request and the automatic review all
  // depend on it.
  const [isResting, typeOn] = useResting(isWriting)
  const close = () => setOpen(null)
  // Reads the messages at the moment of the call, so a sheet that was opened earlier still gets
  // the latest turns.
  const conversationHistory = () => turnsOf(conversationId, memberId)
  // Judges the member's need from the conversation as it stands, both for the Live Help button and
  // for the notice in the suggestion.
  const isUrgent = () => isCrisis(wordsOfNeed(conversationHistory()))
  // Sets the kind on each opening, also to undefined, so that the kind from an earlier suggestion
  // doesn't stay behind.
  const openRequest = (kind: string | undefined) => {
    setWanted(kind)
    setOpen('request')
  }
  // Who has said yes isn't asked again.
  const isAccepted = suggested?.isAccepted && isResting && !session && !open
  // Opens the request sheet for an offer that was already accepted. The offer has to be forgotten
  // in the same step: otherwise closing the sheet would make isAccepted true again and reopen it
  // at once.
  useEffect(() => {
    if (!isAccepted) return
    setWanted(suggested.type)
    setOpen('request')
    useApp.getState().forgetSuggestedHelp(conversationId)
  }, [isAccepted, suggested, conversationId])
  const reload = () => void reloadLiveHelp(conversationId)

  // Nobody is left to rate once the professional has gone.
  const toRate = unrated?.user_id === memberId && unrated.professional_id ? unrated : undefined
  // Only the member who asked gets the question, and only while the request is pending. It is the
  // first escalation without a result; the id serves as key below, so the next question starts
  // with its buttons enabled.
  const question =
    session?.status === 'pending_acceptance' && session.user_id === memberId
      ? session.escalations.find(({ result }) => result === null)
      : undefined
  // While the member is writing, the hook gets undefined, which cancels a waiting timer. A sheet
  // that is already open keeps its place, because 'review' is set only when open is null.
  useReviewOnce(isResting ? toRate : undefined, () => setOpen(opened => opened ?? 'review'))

  return (
    <>
      <View style={styles.bar}>
        {session ? (
          <Current session={session} onPress={() => setOpen(session.id)} />
        ) : (
          <Button
            title="Live Help"
            icon="people-outline"
            size="small"
            variant="tinted"
            onPress={() => openRequest(isUrgent() ? CRISIS_HELP : undefined)}
          />
        )}
        {question && <AskAnother key={question.id} escalationId={question.id} onAnswered={reload} />}
        {toRate && (
          <Button title="⭐ Rate Session" size="small" variant="plain" onPress={() => setOpen('review')} />
        )}
      </View>
      {suggested && !suggested.isAccepted && isResting && !session && !open && (
        <ProfessionalHelpSuggestionModal
          professionalType={suggested.type}
          isUrgent={suggested.type === CRISIS_HELP || isUrgent()}
          lastWords={wordsOfNeed(conversationHistory())}
          conversationHistory={conversationHistory}
          onClose={() => forgetSuggestedHelp(conversationId)}
          onConfirm={() => {
            // The type was captured by this render, so it can still be passed on after the offer
            // has left the store.
            forgetSuggestedHelp(conversationId)
            openRequest(suggested.type)
          }}
          onTypeOn={typeOn}
        />
      )}
      <RequestLiveHelpModal
        visible={open === 'request'}
        onClose={close}
        conversationId={conversationId}
        userId={memberId}
        conversationHistory={conversationHistory}
        professionalType={wanted}
        onSessionCreated={reload}
      />
      {session && (
        <SessionManagementModal
          visible={open === session.id}
          onClose={close}
          session={session}
          isProfessional={session.user_id !== memberId}
          onChange={reload}
        />
      )}
      {toRate?.professional_id && (
        <SessionReviewModal
          visible={open === 'review'}
          onClose={close}
          sessionId={toRate.id}
          professionalId={toRate.professional_id}
          userId={memberId}
          onReviewSubmitted={reload}
        />
      )}
    </>
  )
}

/**
 * The session in the bar; a press opens its management sheet. Any status other than 'active' reads
 * as waiting. The label leaves out what is missing: without a name but with the role Counselor it
 * is "Professional • Counselor", and without either just "Professional".
 */
function Current({ session, onPress }: { session: LiveSession; onPress: () => void }) {
  const styles = useStyles()
  const { tones } = useTheme()
  const isActive = session.status === 'active'
  return (
    <Touchable onPress={onPress} style={styles.current}>
      <Icon name="shield-checkmark-outline" size={22} color={tones.success.text} />
      <View style={styles.text}>
        <Text variant="label" numberOfLines={1}>
          {[session.professional?.full_name || 'Professional', session.role?.name]
            .filter(Boolean)
            .join(' • ')}
        </Text>
        <Text variant="caption" color="secondary">
          {isActive
            ? 'Verified professional has joined the conversation'
            : 'Waiting for professional to accept your request'}
        </Text>
      </View>
      <View>
        <Badge title={isActive ? 'Professional' : 'Pending'} tone={isActive ? 'success' : 'warning'} />
      </View>
    </Touchable>
  )
}

/** Nobody else is asked before the member agrees. */
function AskAnother({ escalationId, onAnswered }: { escalationId: string; onAnswered: () => void }) {
  const styles = useStyles()
  const [isBusy, setBusy] = useState(false)
  // Sends yes or no with both buttons disabled. A failure is logged and shown rather than thrown,
  // so the last two lines run either way: the buttons come back and the session is reloaded, which
  // shows whether the question still stands.
  const answer = async (accept: boolean) => {
    setBusy(true)
    try {
      await answerEscalation(escalationId, accept)
    } catch (error) {
      console.warn('Error answering escalation:', error)
      alert('Error', reasonOf(error, 'Failed to send your answer. Please try again.'))
    }
    setBusy(false)
    onAnswered()
  }
  return (
    <View style={styles.question}>
      <Text variant="small">
        Your professional hasn't answered yet. Would you like to ask another one? They may read this
        conversation once they join.
      </Text>
      <View style={styles.answers}>
        <Button title="Ask Another" size="small" disabled={isBusy} onPress={() => answer(true)} />
        <Button
          title="Keep Waiting"
          size="small"
          variant="outline"
          disabled={isBusy}
          onPress={() => answer(false)}
        />
      </View>
    </View>
  )
}

/**
 * Turns the stored messages into the history that the sheets and the crisis check use. Only text
 * messages count. Whatever the member didn't send gets the role 'assistant', and that includes
 * messages from a professional who has joined.
 */
const turnsOf = (conversationId: string, memberId: string): HistoryEntry[] =>
  useApp
    .getState()
    .getMessages(conversationId)
    .filter(({ messageType }) => messageType === 'text')
    .map(({ senderId, content }) => ({ role: senderId === memberId ? 'user' : 'assistant', content }))

/**
 * How long the field has to stay empty before the member counts as resting.
 */
const REST_MS = 2000

/** Whether no message is being written: only then may a sheet take the focus. The second value says that one is. */
function useResting(isWriting: boolean): [isResting: boolean, typeOn: () => void] {
  const [isResting, setResting] = useState(true)
  // The time itself is never read; a new value makes the effect below run again and restart the
  // timer.
  const [typedOnAt, setTypedOnAt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever types on has to rest anew
  useEffect(() => {
    // Writing ends the rest at once, and no timer is started. When the field empties, isWriting
    // changes and the wait of 2000 ms begins; text typed after 1500 ms clears that timer, and the
    // full wait starts over later.
    if (isWriting) return setResting(false)
    const timer = setTimeout(setResting, REST_MS, true)
    return () => clearTimeout(timer)
  }, [isWriting, typedOnAt])
  // For typing that goes on inside a sheet, where isWriting may not have changed. It ends the rest
  // now, which hides the suggestion, and the new time starts the wait afresh.
  const typeOn = useCallback(() => {
    setResting(false)
    setTypedOnAt(Date.now())
  }, [])
  return [isResting, typeOn]
}

/**
 * Storage key for the id of the session whose review was last asked for, so the memory outlasts a
 * restart of the app.
 */
const ASKED = '@tethervow/asked_for_review'
const PAUSE_MS = 2000

/** Each session asks for its review once by itself, a moment after the member was told that it has ended. */
function useReviewOnce(session: LiveSession | undefined, ask: () => void) {
  // A session that no professional ever joined doesn't ask by itself.
  const id = session?.professional_joined_at ? session.id : undefined
  // A sheet would cover a dialog that is still to be answered.
  const isAsked = useSyncExternalStore(watchDialogs, firstDialog, firstDialog) !== undefined
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sheet is no reason to ask
  useEffect(() => {
    // An open dialog holds the question back. Once it is answered, isAsked changes, the effect
    // runs again and the pause starts from zero.
    if (!id || isAsked) return
    const timer = setTimeout(async () => {
      if ((await AsyncStorage.getItem(ASKED)) === id) return
      // Stored before the sheet opens, so a member who closes it without rating isn't asked again
      // for this session. The button in the bar remains.
      await AsyncStorage.setItem(ASKED, id)
      ask()
    }, PAUSE_MS)
    // Leaving the conversation, writing or a new dialog within the pause drops the question before
    // anything is stored, so it can still come later.
    return () => clearTimeout(timer)
  }, [id, isAsked])
}

const useStyles = themedStyles(({ colors, tones }) => ({
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderBottomWidth: 1,
    borderBottomColor: colors.border.light,
    backgroundColor: tones.surface,
  },
  current: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: TOUCH },
  text: { flex: 1 },
  question: { width: '100%', gap: space.s, paddingBottom: space.xs },
  answers: { flexDirection: 'row', gap: space.s },
}))
