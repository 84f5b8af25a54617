/*
 * Builds a request for live help and sends it. The role, picked here or proposed by
 * useProposedRole, decides what useMatches looks for, and the first match found is the person the
 * request names. Summary and emergency advice are derived from the conversation history and travel
 * with the request. All choices live in Request, which is mounted only while the sheet is visible,
 * so closing it drops consent, role and request id together. A failed attempt keeps them, so that
 * the member can try again.
 */
import { useQuery } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { emergencyServices, isCrisis } from '#/lib/assistant/fallback'
import type { HistoryEntry } from '#/lib/assistant/learnings'
import { saysEnough, summarizeConversationForProfessional } from '#/lib/assistant/liveHelp'
import { wordsOfNeed } from '#/lib/assistant/offer'
import { alert } from '#/lib/dialogs'
import { newId } from '#/lib/newId'
import { supabase } from '#/lib/supabase'
import { findMatchingProfessionals, type ProfessionalMatch } from '#/state/professionals/matching'
import type { ProfessionalRole } from '#/state/professionals/roles'
import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Checkbox } from '#/ui/Choices'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Sheet } from '#/ui/Sheet'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import { createProfessionalSession } from './liveHelp'
import { useProposedRole } from './proposedRole'

/** As many are looked for, and so many of them shown. The request goes to the first. */
const LOOKED_FOR = 5
const SHOWN = 3

/**
 * Only a hint: the Send button does not depend on it. It is left out when isCrisis holds for the
 * latest words, so nobody in need is told to go on chatting first.
 */
const TOO_LITTLE =
  'Please continue the conversation so we can better understand how to help you. More context is needed to provide a meaningful summary for a professional.'

interface Props {
  visible: boolean
  onClose: () => void
  conversationId: string
  userId: string
  /**
   * A function, not a list. The history used below is the one that useProposedRole gives back, so
   * the proposed role and the summary rest on the same entries.
   */
  conversationHistory: () => HistoryEntry[]
  /** Whom the assistant has in mind, such as "Counselor". */
  professionalType: string | undefined
  /**
   * Called when the member presses OK on the success alert, just before onClose.
   */
  onSessionCreated: () => void
}

/** Where a member asks that a professional joins their conversation with the assistant. */
export const RequestLiveHelpModal = (props: Props) => props.visible && <Request {...props} />

function Request({
  onClose,
  conversationId,
  userId,
  conversationHistory,
  professionalType,
  onSessionCreated,
}: Props) {
  const { history, activeRoles, roles, proposed, isSomebodyFree } = useProposedRole(
    professionalType,
    conversationHistory,
  )
  const latest = wordsOfNeed(history)
  const summary = summarizeConversationForProfessional(history, latest)
  // Computed once, when the sheet opens. The initializer keeps it fixed across renders, so the
  // advice in the notice is the same text that goes out with the request.
  const [emergencyAdvice] = useState(() => emergencyServices(latest))
  const [chosenId, setChosenId] = useState<string>()
  const [hasConsented, setConsented] = useState(false)
  const [isSending, setSending] = useState(false)
  // newId() runs on each render, but the ref keeps the first value. A retry from the same opening
  // therefore repeats the id and is not taken for a second request; a new opening gets a new one.
  const id = useRef(newId())

  // The member's choice wins. Without one, or if the chosen id is not among the loaded roles, the
  // proposal stands in; role stays undefined while there is neither.
  const role = roles?.find(one => one.id === chosenId) ?? proposed
  const matches = useMatches(userId, role?.id)
  const best = matches.data?.found[0]
  // Once the matches are loaded they decide. Until then the hook's answer is used, but only while
  // the member has not chosen a role, since it was not asked about that choice. Comparing with
  // false keeps an unknown answer from showing the warning too early.
  const isNobodyFree = matches.data ? !matches.data.areFree : isSomebodyFree === false && !chosenId

  // Sends to the best match of the current role. The check repeats the button's disabled condition
  // and also narrows role and best, which may be undefined, for the code after it.
  const handleRequestHelp = async () => {
    if (!role || !best || !hasConsented) {
      return alert('Error', 'Please select a professional role and provide consent')
    }
    setSending(true)
    try {
      await createProfessionalSession({
        id: id.current,
        conversationId,
        professionalId: best.profile.id,
        roleId: role.id,
        aiSummary: summary,
        emergencyAdvice,
        userConsentGiven: hasConsented,
      })
      // Runs from the alert's OK button, so the sheet stays open behind the alert until the member
      // has read it. The parent hears of the session before the sheet is closed.
      const done = () => {
        onSessionCreated()
        onClose()
      }
      alert(
        'Request Sent',
        `Your request has been sent to ${best.profile.full_name}. They will join the conversation shortly if available.`,
        [{ text: 'OK', onPress: done }],
      )
    } catch (error) {
      console.warn('[RequestLiveHelpModal] Error requesting help:', error)
      // Drops one final full stop, because the sentence adds its own: "Already taken." becomes
      // "Failed to send request: Already taken. Please try again." An empty message leaves out the
      // colon as well.
      const reason = (error as Error).message.replace(/\.$/, '')
      alert('Error', `Failed to send request${reason && `: ${reason}`}. Please try again.`)
      // The failure may mean that the list is out of date. After the refetch another person can be
      // first, and the next attempt then names them under the same id.
      void matches.refetch()
    }
    setSending(false)
  }

  return (
    <Sheet
      visible
      title="Request Live Professional Help"
      onClose={onClose}
      busy={isSending}
      footer={
        <Button
          title="Send Request"
          disabled={!role || !best || !hasConsented}
          loading={isSending}
          onPress={handleRequestHelp}
          style={{ flex: 1 }}
        />
      }
    >
      <View style={{ gap: space.xs }}>
        <Text variant="label">Summary for Professional:</Text>
        <Text variant="small" color="secondary">
          {summary}
        </Text>
        {!saysEnough(history) && !isCrisis(latest) && <Text variant="small">{TOO_LITTLE}</Text>}
      </View>

      <Text variant="heading">Select Professional Type</Text>
      {activeRoles.isLoadingError ? (
        <ErrorState onRetry={activeRoles.refetch} />
      ) : roles ? (
        <Roles roles={roles} chosen={role} onChoose={one => setChosenId(one.id)} />
      ) : (
        <Loading rows={3} />
      )}

      {role && (
        <>
          <Text variant="heading">Available Professionals</Text>
          {isNobodyFree && (
            <Notice tone="danger" title="Nobody is free right now">
              {`${best ? 'You can still send a request, but an answer may take a while. ' : ''}${emergencyAdvice}`}
            </Notice>
          )}
          {matches.isLoadingError ? <ErrorState onRetry={matches.refetch} /> : <Matches {...matches.data} />}
        </>
      )}
      {role?.disclaimer_text && <Notice tone="warning">{role.disclaimer_text}</Notice>}
      <Checkbox
        title="I understand that a professional will join this conversation and may access the conversation history. I consent to this service."
        checked={hasConsented}
        onChange={setConsented}
        disabled={isSending}
      />
    </Sheet>
  )
}

interface RolesProps {
  roles: ProfessionalRole[]
  chosen: ProfessionalRole | undefined
  onChoose: (role: ProfessionalRole) => void
}

/**
 * The selected role is found by reference, so chosen has to be an element of roles; an equal copy
 * would leave every radio unchecked.
 */
function Roles({ roles, chosen, onChoose }: RolesProps) {
  const styles = useStyles()
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      role="radiogroup"
      aria-label="Professional type"
      style={styles.roles}
      contentContainerStyle={styles.roleRow}
    >
      {roles.map(role => (
        <Touchable
          key={role.id}
          role="radio"
          aria-checked={role === chosen}
          onPress={() => onChoose(role)}
          style={[styles.role, role === chosen && styles.chosen]}
        >
          <Text variant="strong">{role.name}</Text>
          <Text variant="small" color="secondary">
            {role.category}
          </Text>
        </Touchable>
      ))}
    </ScrollView>
  )
}

/** Whoever is online; where nobody is, everybody. */
function useMatches(userId: string, roleId: string | undefined) {
  // The key changes with the role, so after a new choice data is undefined until its own search
  // ends, and nobody from the former role can be sent a request. With staleTime and gcTime at 0,
  // returning to a role searches again instead of showing who was online earlier. Without a role
  // the query does not run.
  return useQuery({
    queryKey: ['live help matches', roleId],
    queryFn: async () => {
      // The error is not looked at: if the read fails or there is no row, data is null and the
      // search simply goes on without a location.
      const { data } = await supabase
        .from('user_onboarding_data')
        .select('location_provided')
        .eq('user_id', userId)
        .maybeSingle()
      const options = { roleId, location: data?.location_provided ?? undefined }
      const online = await findMatchingProfessionals({ ...options, requiresOnlineOnly: true }, LOOKED_FOR)
      // The wider search runs only when the first finds nobody. Two people online give those two
      // with areFree true; none online but four others give the four with areFree false. Both
      // searches empty give an empty list, also with areFree false.
      return online.length
        ? { found: online, areFree: true }
        : { found: await findMatchingProfessionals(options, LOOKED_FOR), areFree: false }
    },
    enabled: roleId !== undefined,
    staleTime: 0,
    gcTime: 0,
  })
}

/**
 * The caller spreads the query's data, so while that is undefined no props arrive and a missing
 * found means loading. An empty list means that the search ended without result.
 */
function Matches({ found, areFree = false }: { found?: ProfessionalMatch[]; areFree?: boolean }) {
  if (!found) return <Loading rows={2} label="Finding available professionals..." />
  if (!found.length) {
    return (
      <EmptyState
        icon="people-outline"
        tone="neutral"
        title="No professionals available at the moment. Please try again later."
      />
    )
  }
  // Keeps the order of the search, so place 1 is the same person as best in Request, and the "Best
  // Match" badge marks whoever will get the request.
  return found
    .slice(0, SHOWN)
    .map((match, index) => (
      <MatchCard key={match.profile.id} match={match} isFree={areFree} place={index + 1} />
    ))
}

function MatchCard({
  match: { profile, role, match_reasons },
  isFree,
  place,
}: {
  match: ProfessionalMatch
  isFree: boolean
  place: number
}) {
  const { tones } = useTheme()
  const picture = useProfilePicture(profile.user_id)
  // Number() turns null into 0 and a numeric string such as "4.50" into 4.5, shown as 4.5. At 0,
  // or when it is not a number, the rating > 0 check hides the line.
  const rating = Number(profile.rating_average)
  // Also said of those who are away, or take no live sessions.
  const reasons = match_reasons.filter(reason => isFree || reason !== 'Available now')
  return (
    <Card style={{ gap: space.s }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <Avatar name={profile.full_name} uri={picture} size={40} />
        <View style={{ flex: 1 }}>
          <Text variant="strong">{profile.full_name}</Text>
          <Text variant="small" color="secondary">
            {role.name}
          </Text>
        </View>
        <Badge
          title={place === 1 ? 'Best Match' : `Match ${place}`}
          tone={place === 1 ? 'success' : 'neutral'}
        />
      </View>
      {reasons.slice(0, 3).map(reason => (
        <View key={reason} style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
          <Icon name="checkmark" size={16} color={tones.success.text} />
          <Text variant="small">{reason}</Text>
        </View>
      ))}
      {rating > 0 && (
        <Text variant="small">{`⭐ ${rating.toFixed(1)} (${profile.review_count} reviews)`}</Text>
      )}
    </Card>
  )
}

/**
 * The padding of roleRow equals the negative margin of roles, so the first card lines up with the
 * headings while the others scroll out to the edges.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  // To the edges of the sheet, so that it shows that there is more.
  roles: { flexGrow: 0, marginHorizontal: -space.xl },
  roleRow: { gap: space.s, paddingHorizontal: space.xl },
  role: {
    maxWidth: 220,
    padding: space.m,
    borderWidth: 1,
    borderColor: colors.border.medium,
    borderRadius: radius.m,
    backgroundColor: tones.surface,
  },
  chosen: { borderColor: tones.primary.text, backgroundColor: tones.primary.tint },
}))
