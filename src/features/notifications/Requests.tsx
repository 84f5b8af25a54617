/*
 * Lists relationship requests and requests to end a relationship together, newest first, and
 * carries out the answers to them. A request the member accepts is kept in local state by
 * useAccepted, so its card can turn into the couple instead of leaving the list. Requests to end a
 * relationship are told apart by their disputeId; their answers run through one helper that
 * reports failures and then reloads them. The other requests and the relationship itself are read
 * from the store.
 */
import { useSegments } from 'expo-router'
import { useState } from 'react'
import { longDate } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import type { RelationshipRequest } from '#/state/records'
import type { EndRelationshipRequest } from '#/state/registry/endRequests'
import { relationshipInWords } from '#/state/registry/relationshipTypes'
import { useApp } from '#/state/store'
import { EmptyState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { held, List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { newestFirst } from './entries'
import { RegistrationRequest } from './RegistrationRequest'
import { RequestCard } from './RequestCard'

interface Props {
  requests: RelationshipRequest[]
  endRequests: EndRelationshipRequest[]
  reload: () => Promise<unknown>
}

/** What waits for the member's answer: to be registered as a partner, and to end the relationship. */
export function Requests({ requests, endRequests, reload }: Props) {
  const refreshRelationships = useApp(state => state.refreshRelationships)
  const { accepted, accept, coupleOf } = useAccepted()
  // While an accepted request is still among the store's requests, it would otherwise be listed
  // twice, once from each array.
  const waiting = requests.filter(({ id }) => !accepted.some(one => one.id === id))
  // newestFirst sorts in place, so it is given a fresh array and leaves the props and the state in
  // their order.
  return (
    <List
      query={held(newestFirst([...waiting, ...accepted, ...endRequests]), {
        // Relationship data comes from the store and end requests from their own query, so a
        // refresh waits for both.
        refresh: () => Promise.all([refreshRelationships(), reload()]),
      })}
      gap={space.m}
      empty={
        <Entrance>
          <EmptyState
            icon="heart-outline"
            title="No Pending Requests"
            text="You'll be notified when someone sends you a relationship request or end relationship request"
          />
        </Entrance>
      }
      renderItem={request =>
        'disputeId' in request ? (
          <EndRequest request={request} reload={reload} />
        ) : (
          <RegistrationRequest
            request={request}
            relationship={coupleOf(request)}
            accept={() => accept(request)}
          />
        )
      }
    />
  )
}

/** Requests that the member accepts here. They stay, as the couple that came of them, until another tab is opened. */
function useAccepted() {
  const acceptRequest = useApp(state => state.acceptRelationshipRequest)
  const relationship = useApp(state => state.getCurrentUserRelationship())
  const [accepted, setAccepted] = useState<RelationshipRequest[]>([])
  const [place, tab]: string[] = useSegments()
  // True on another tab, as with the segments '(tabs)' and 'feed'. A route outside the tab group
  // doesn't count as leaving, so the cards are still there on return.
  const isLeft = place === '(tabs)' && tab !== 'notifications'
  // State set during render makes React render again at once; the check of the length keeps that
  // from going on forever.
  if (isLeft && accepted.length) setAccepted([])

  // The store gives a single current relationship, so it must be verified and match the asker and
  // the type before it counts as this request's outcome. Until then the result is undefined and
  // the card still looks like a request.
  const coupleOf = ({ id, fromUserId, relationshipType }: RelationshipRequest) =>
    accepted.some(one => one.id === id) &&
    relationship?.status === 'verified' &&
    relationship.partnerUserId === fromUserId &&
    relationship.type === relationshipType
      ? relationship
      : undefined

  const accept = async (request: RelationshipRequest) => {
    // Noted before the store is called, so the card stays even if the store drops the request
    // while the answer is under way.
    setAccepted(before => [...before, request])
    await acceptRequest(request.id)
    // It may have been withdrawn, or wait for the connection.
    const now = useApp.getState().getCurrentUserRelationship()
    // Read afresh from the store, because the relationship in this closure is that of the render
    // in which accept was made.
    if (now?.status === 'verified' && now.partnerUserId === request.fromUserId) return
    // Without a couple the request is let go: it shows as waiting again if the store still has it,
    // and otherwise disappears.
    setAccepted(before => before.filter(({ id }) => id !== request.id))
  }
  return { accepted, accept, coupleOf }
}

/**
 * The verb follows the answerer: 'you' ends in 'as soon as you accept.', 'your partner' in 'as
 * soon as your partner accepts.'
 */
function noteOn({ endsAt, canBeDeclined }: EndRelationshipRequest, answerer: 'you' | 'your partner') {
  const end = `The relationship ends by itself on ${longDate(endsAt)}, or as soon as ${answerer} accept${answerer === 'you' ? '' : 's'}.`
  return canBeDeclined ? end : `${end} This request can't be declined.`
}

interface EndRequestProps {
  request: EndRelationshipRequest
  reload: () => Promise<unknown>
}

/**
 * Which answers are offered depends on who asked. The member's own request can be withdrawn, and
 * also accepted when no partner is there to do so. Somebody else's can be accepted, and rejected
 * only if canBeDeclined is set.
 */
function EndRequest({ request, reload }: EndRequestProps) {
  const { confirmEndRelationship, rejectEndRelationship, withdrawEndRelationship } = useApp.getState()
  const isMine = useApp(state => state.currentUser?.id === request.initiatedBy)
  // False for the member's own request and when the asker is on neither side of the relationships
  // held; the warning about asking again is then left out.
  const isPartners = useApp(state =>
    state.userRelationships.some(
      ({ userId, partnerUserId }) => !isMine && [userId, partnerUserId].includes(request.initiatedBy),
    ),
  )
  // Of the member's own row: then nobody else is there to answer.
  const isAlone = useApp(state =>
    state.userRelationships.some(
      ({ id, userId, partnerUserId }) =>
        id === request.relationshipId && userId === state.currentUser?.id && !partnerUserId,
    ),
  )

  // Resolves to true or false instead of throwing, so callers can show their success message only
  // on true. The failure has been logged and told to the member by then.
  const attempt = async (answer: (disputeId: string) => Promise<void>, log: string, otherwise: string) => {
    try {
      await answer(request.disputeId)
      return true
    } catch (error) {
      console.error(log, (error as Error).message)
      alert('Error', reasonOf(error, otherwise))
      return false
    } finally {
      // Runs after success and failure alike, and isn't waited for.
      void reload()
    }
  }

  const handleEndRelationshipAccept = async () => {
    const log = 'Error confirming end relationship:'
    if (await attempt(confirmEndRelationship, log, 'Failed to end relationship')) {
      alert('Relationship Ended', 'The relationship has been ended successfully.')
    }
  }

  const handleEndRelationshipReject = async () => {
    const isSure = await confirm({
      title: 'Reject End Request',
      message: `Are you sure you want to reject this end relationship request? The relationship will continue.${isPartners ? ' If your partner asks again, you can no longer reject it.' : ''}`,
      yes: 'Reject',
      destructive: true,
    })
    if (!isSure) return
    const log = 'Error rejecting end relationship:'
    if (await attempt(rejectEndRelationship, log, 'Failed to reject request')) {
      alert(
        'Request Rejected',
        'The end relationship request has been rejected. Your relationship continues.',
      )
    }
  }

  const withdraw = () =>
    attempt(withdrawEndRelationship, 'Error withdrawing end request:', 'Failed to withdraw request')

  // 'as const' keeps the icon and variant as literal types; as plain strings they wouldn't fit
  // Answer.
  const accept = { title: 'Accept', icon: 'checkmark', give: handleEndRelationshipAccept } as const
  const reject = {
    title: 'Reject',
    icon: 'close',
    variant: 'outline',
    give: handleEndRelationshipReject,
  } as const
  const takeBack = { title: 'Withdraw', icon: 'arrow-undo', variant: 'outline', give: withdraw } as const

  return (
    <RequestCard
      icon="heart-dislike"
      title="End Relationship Request"
      name={request.initiatedByName}
      asks={`wants to end your ${relationshipInWords(request.relationshipType)}`}
      createdAt={request.createdAt}
      note={noteOn(request, isMine && !isAlone ? 'your partner' : 'you')}
      answers={[
        ...(isMine ? [takeBack] : request.canBeDeclined ? [reject] : []),
        ...(isMine && !isAlone ? [] : [accept]),
      ]}
    />
  )
}
