/*
 * Holds the signed-in member's relationships, requests and disputes, and carries out what the
 * member does with them. Loaders read from Supabase and replace a held list whole; several actions
 * reload after their call instead of patching the lists themselves. When the connection fails,
 * creating, accepting and asking for an end are handed to the offline queue, while other failures
 * reach the member as a thrown error or an alert, depending on the action. The loader of requests
 * reads that queue too, so an accepted request stays hidden until it has been sent.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import { alert } from '#/lib/dialogs'
import { isNetworkFailure, reasonOf } from '#/lib/failure'
import { newId } from '#/lib/newId'
import { oneAtATime } from '#/lib/oneAtATime'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { supabase } from '#/lib/supabase'
import { INVALID_PHONE } from '#/state/profiles/profile'
import {
  DISPUTE_COLUMNS,
  type Dispute,
  RELATIONSHIP_COLUMNS,
  RELATIONSHIP_REQUEST_COLUMNS,
  type Relationship,
  type RelationshipRequest,
  toDispute,
  toRelationship,
  toRelationshipRequest,
} from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'
import { type CheatingAlertsSlice, cheatingAlertsSlice } from './cheatingAlerts'
import { type EndRelationshipRequest, readEndRequests } from './endRequests'
import { getOfflineQueue, queueRelationshipChange } from './offlineQueue'
import { acceptRequest, answerOf, register, rejectRequest, requestEnd } from './registry'

/**
 * The starting values, spread into the slice below, and also the source of its types. Loaders put
 * new arrays in their place and don't change these.
 */
const held = {
  /** Pending and verified ones of which the member is either side; verified first. */
  userRelationships: [] as Relationship[],
  /** Pending ones to the member, newest first. */
  relationshipRequests: [] as RelationshipRequest[],
  /** Requests to end a relationship that the member made, newest first. */
  disputes: [] as Dispute[],
}

/**
 * The actions differ in how they fail. Loaders log and keep what is held, accepting and rejecting
 * show an alert and resolve, and the others that change something throw, so their callers must
 * catch.
 */
interface Actions {
  loadRelationships(): Promise<void>
  loadRelationshipRequests(): Promise<void>
  loadDisputes(): Promise<void>
  refreshRelationships(): Promise<void>
  /** Fails with a message for the member. Null when nobody is signed in. */
  createRelationship(
    partnerName: string,
    partnerPhone: string,
    type: string,
    partnerUserId?: string,
    partnerFacePhoto?: string,
    partnerDateOfBirthMonth?: number,
    partnerDateOfBirthYear?: number,
    partnerCity?: string,
  ): Promise<Relationship | null>
  /**
   * Resolves even when the backend refuses or can't be reached, so a caller can't take the end of
   * the promise as success.
   */
  acceptRelationshipRequest(requestId: string): Promise<void>
  rejectRelationshipRequest(requestId: string): Promise<void>
  getCurrentUserRelationship(): Relationship | null | undefined
  getUserRelationship(userId: string): Relationship | undefined
  getPendingRequests(): RelationshipRequest[]
  /**
   * Read anew at each call and not held in the state. The list is empty when nobody is signed in
   * or the read fails.
   */
  getPendingEndRelationshipRequests(): Promise<EndRelationshipRequest[]>
  /** Asks the partner. Fails with a message for the member. */
  endRelationship(
    relationshipId: string,
    reason?: string,
  ): Promise<(Row<'disputes'> & { _notificationError: null }) | null>
  /** Takes back a registration that the partner hasn't accepted. Fails with a message for the member. */
  withdrawRegistration(relationshipId: string): Promise<void>
  /** Answers to a request to end the relationship. Each fails with a message for the member. */
  confirmEndRelationship(disputeId: string): Promise<void>
  rejectEndRelationship(disputeId: string): Promise<void>
  /** Takes the member's own request back. */
  withdrawEndRelationship(disputeId: string): Promise<void>
  /**
   * Null when nobody is signed in. Unlike the actions above, it rethrows the backend's own error
   * instead of a message made for the member.
   */
  reportFalseRelationship(
    relationshipId: string,
    reason?: string,
    evidenceUrls?: string[],
  ): Promise<Row<'false_relationship_reports'> | null>
}

export type RelationshipsSlice = typeof held & Actions & CheatingAlertsSlice

export const relationshipsSlice: Slice<RelationshipsSlice> = (set, get, store) => {
  // Used after each awaited read: by then another member may be signed in, and the answer must not
  // land in their state.
  const isHere = isSignedInNow(get)

  return {
    ...held,
    ...cheatingAlertsSlice(set, get, store),

    // One read after the other, so that an older answer never replaces a newer one.
    loadRelationships: () =>
      oneAtATime('relationships', () =>
        attempt('Failed to refresh relationships:', undefined, async () => {
          // Looked up when the read starts, not when it was asked for, because it may have waited
          // behind an earlier one.
          const me = get().currentUser
          if (!me) return
          // Descending by status puts "verified" before "pending", and within a status the oldest
          // comes first. getUserRelationship takes the first match, so it depends on this order.
          const { data, error } = await supabase
            .from('own_relationships')
            .select(RELATIONSHIP_COLUMNS)
            .in('status', ['pending', 'verified'])
            .order('status', { ascending: false })
            .order('created_at')
          if (error) throw error
          // The answer replaces the list whole, so relationships that have ended or were withdrawn
          // disappear by their absence.
          if (isHere(me.id)) set({ userRelationships: data.map(toRelationship) })
        }),
      ),

    loadRelationshipRequests: () =>
      oneAtATime('relationship requests', () =>
        attempt('Failed to refresh relationships:', undefined, async () => {
          const me = get().currentUser
          if (!me) return
          const { data, error } = await supabase
            .from('relationship_requests')
            .select(RELATIONSHIP_REQUEST_COLUMNS)
            .match({ to_user_id: me.id, status: 'pending' })
            .order('created_at', { ascending: false })
          if (error) throw error
          // Accepted without a connection: nobody is asked again while that waits to be sent.
          const answered = (await getOfflineQueue()).map(({ relationshipId }) => relationshipId)
          // The queue is read after the backend has answered, so an acceptance queued during the
          // request counts as well. Ids of other queued changes are in the list too, and a queued
          // create adds undefined, which matches no row.
          const open = data.filter(({ id }) => !answered.includes(id))
          if (isHere(me.id)) set({ relationshipRequests: open.map(toRelationshipRequest) })
        }),
      ),

    loadDisputes: () =>
      oneAtATime('disputes', () =>
        attempt('Failed to load disputes:', undefined, async () => {
          const me = get().currentUser
          if (!me) return
          // Only the newest hundred are held; older ones are left out.
          const { data, error } = await supabase
            .from('disputes')
            .select(DISPUTE_COLUMNS)
            .eq('initiated_by', me.id)
            .order('created_at', { ascending: false })
            .limit(100)
          if (error) throw error
          if (isHere(me.id)) set({ disputes: data.map(toDispute) })
        }),
      ),

    refreshRelationships: async () => {
      const { loadRelationships, loadRelationshipRequests, loadDisputes } = get()
      // The three reads have separate keys and run side by side. Each handles its own failure, so
      // one that fails leaves the other two lists fresh.
      await Promise.all([loadRelationships(), loadRelationshipRequests(), loadDisputes()])
    },

    createRelationship: async (name, phone, type, userId, facePhoto, birthMonth, birthYear, city) => {
      const me = get().currentUser
      if (!me) return null
      // The id is made before the first attempt, and the queue gets the same object. If the
      // backend stored the row but its answer got lost, the replay carries the same id. Empty
      // strings become undefined, so they are sent as not given.
      const registration = {
        id: newId(),
        partner_name: name,
        partner_phone: phone,
        partner_user_id: userId || undefined,
        type,
        partner_face_photo: facePhoto || undefined,
        partner_date_of_birth_month: birthMonth,
        partner_date_of_birth_year: birthYear,
        partner_city: city || undefined,
      }
      // Said at once, also offline. A chosen member may keep the number to themselves.
      if (!normalizePhoneNumber(phone) && (phone.trim() || !userId)) throw new Error(INVALID_PHONE)

      try {
        const row = await register(registration)
        await get().refreshRelationships()
        // The caller gets the number as it was typed, whatever the stored row says of it.
        return { ...toRelationship(row), partnerPhone: phone }
      } catch (error) {
        // Only a lost connection leads to the queue. A refusal would be refused again, so it goes
        // straight to the caller.
        if (!isNetworkFailure(error)) throw logged('Create relationship error:', error)
        await queueRelationshipChange({ type: 'create', data: registration, memberId: me.id })
        // Thrown although the change is safely queued, because there is no stored row to return.
        // Callers show this message like any other failure.
        throw new Error('Relationship queued for sync. Will be created when connection is restored.')
      }
    },

    acceptRelationshipRequest: async requestId => {
      const me = get().currentUser
      if (!me) return
      try {
        await acceptRequest(requestId)
      } catch (error) {
        if (isNetworkFailure(error)) {
          await queueRelationshipChange({
            type: 'accept',
            relationshipId: requestId,
            data: { status: 'accepted' },
            memberId: me.id,
          })
          // A reload can't reach the backend now, so the request is taken off the held list by
          // hand. Once the connection is back, loadRelationshipRequests keeps it hidden for as
          // long as it is queued.
          set({ relationshipRequests: get().relationshipRequests.filter(({ id }) => id !== requestId) })
          alert('No Connection', 'You accepted. Your partner hears of it as soon as you are connected again.')
          return
        }
        logged('Accept relationship request error:', error)
        alert('Error', reasonOf(error, 'The request could not be accepted. Please try again.'))
      }
      // Reached after success and after a refusal alike: a refused request may have been withdrawn
      // or answered elsewhere, and the lists should show that.
      await get().refreshRelationships()
    },

    // A rejection is not queued when the connection fails. The member gets an alert, and the
    // request stays listed to be answered again.
    rejectRelationshipRequest: async requestId => {
      try {
        await rejectRequest(requestId)
      } catch (error) {
        logged('Reject relationship request error:', error)
        alert('Error', reasonOf(error, 'The request could not be declined. Please try again.'))
      }
      await get().refreshRelationships()
    },

    getCurrentUserRelationship: () => {
      const me = get().currentUser
      // Passes on the empty currentUser when nobody is signed in, and gives undefined when the
      // member has no relationship.
      return me && get().getUserRelationship(me.id)
    },

    // Searches only what is held for the signed-in member, so the id of an unrelated member finds
    // nothing.
    getUserRelationship: userId =>
      get().userRelationships.find(one => one.userId === userId && one.status !== 'ended'),

    getPendingRequests: () => {
      const me = get().currentUser
      return get().relationshipRequests.filter(
        ({ toUserId, status }) => toUserId === me?.id && status === 'pending',
      )
    },

    getPendingEndRelationshipRequests: () =>
      attempt('Error getting pending end relationship requests:', [], async () => {
        const me = get().currentUser
        return me ? readEndRequests(me) : []
      }),

    endRelationship: async (relationshipId, reason) => {
      const me = get().currentUser
      // The relationship must be in the held list. Null here means that nothing was sent or
      // queued.
      if (!me || !get().userRelationships.some(({ id }) => id === relationshipId)) return null
      // Has the shape that the queue stores for an "end". The relationship's id is added at the
      // call, here and again at replay, and the same request id serves both.
      const request = { id: newId(), description: reason }
      try {
        const dispute = await requestEnd({ ...request, relationship_id: relationshipId })
        // The new request shows up in disputes only through this reload, since the answer isn't
        // added to the list.
        await get().loadDisputes()
        await get().logActivity('end_relationship_request', 'relationship', relationshipId)
        // The backend tells the partner in the same step, so it can't fail apart.
        return { ...dispute, _notificationError: null }
      } catch (error) {
        if (!isNetworkFailure(error)) throw logged('End relationship error:', error)
        await queueRelationshipChange({ type: 'end', relationshipId, data: request, memberId: me.id })
        throw new Error(
          'Relationship end request queued for sync. Will be processed when connection is restored.',
        )
      }
    },

    withdrawRegistration: async relationshipId => {
      try {
        await answerOf(supabase.rpc('withdraw_registration', { relationship: relationshipId }))
      } catch (error) {
        // The finally block runs before this error reaches the caller, so the lists are already
        // fresh when the message is shown.
        throw told(error)
      } finally {
        // Also when the partner was faster.
        await get().refreshRelationships()
      }
    },

    confirmEndRelationship: async disputeId => {
      if (!get().currentUser) return
      try {
        const relationshipId = await answerOf(
          supabase.rpc('confirm_relationship_end', { dispute: disputeId }),
        )
        // The call answers with the relationship's id, which the activity needs, as the caller
        // knows only the dispute's.
        await get().logActivity('end_relationship_confirmed', 'relationship', relationshipId)
      } catch (error) {
        // Logs the code first, then replaces the error with one whose message can be shown.
        throw told(logged('Confirm end relationship error:', error))
      }
      // Reached only after success, since the catch above throws.
      await get().refreshRelationships()
    },

    // Doesn't reload anything. A screen that lists end requests has to read them again itself.
    rejectEndRelationship: disputeId =>
      answerOf(supabase.rpc('reject_relationship_end', { dispute: disputeId })).catch(error => {
        throw told(error)
      }),

    // The held disputes keep the old entry until loadDisputes runs again.
    withdrawEndRelationship: disputeId =>
      answerOf(supabase.rpc('withdraw_relationship_end', { dispute: disputeId })).catch(error => {
        throw told(error)
      }),

    reportFalseRelationship: async (relationshipId, reason, evidenceUrls) => {
      if (!get().currentUser) return null
      const report = { relationship: relationshipId, reason, evidence: evidenceUrls }
      return answerOf(supabase.rpc('report_false_relationship', report)).catch(error => {
        throw logged('Report false relationship error:', error)
      })
    },
  }
}

/** What the screens show of an answer to a request that didn't arrive. */
const told = (error: unknown) => new Error(reasonOf(error, 'Something went wrong. Please try again.'))

/** Only the code: what the backend tells a member may name people and their numbers. */
function logged(prefix: string, error: unknown) {
  // answerOf copies the backend's code onto its errors. One without a code is logged with the
  // fixed text, and its message is left out in both cases.
  console.error(prefix, (error as { code?: string }).code || 'no answer from the backend')
  // Handed back unchanged, so that callers can log and throw in one expression.
  return error
}
