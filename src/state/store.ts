/*
 * Builds the one zustand store that the whole app shares, by spreading what every family's slice
 * creator returns into a single flat object. The creators are handed the same `set`, `get` and
 * store, so an action of one family can read and change the values of another. `forgetMember`
 * passes the whole store to `forget`; `startUp.ts` calls it when another member or nobody is
 * signed in, when a code becomes needed and when following ends. It calls `stopLoading` first, so
 * that a load still under way finds itself outdated and doesn't write into the emptied state.
 */
import { create } from 'zustand'
import { type AdsSlice, adsSlice } from '#/state/ads/ads'
import { type CommentsSlice, commentsSlice } from '#/state/comments/comments'
import { type ReelCommentsSlice, reelCommentsSlice } from '#/state/comments/reelComments'
import { type PostsSlice, postsSlice } from '#/state/feed/posts'
import { type AssistantSlice, assistantSlice } from '#/state/messaging/assistant'
import { type MessagingSlice, messagingSlice } from '#/state/messaging/messaging'
import { type OutboxSlice, outboxSlice } from '#/state/messaging/outbox'
import { type SeenMessagesSlice, seenMessagesSlice } from '#/state/messaging/seenMessages'
import { type ModerationSlice, moderationSlice } from '#/state/moderation/moderation'
import { type ReportsSlice, reportsSlice } from '#/state/moderation/reports'
import { type RestrictionSlice, restrictionSlice } from '#/state/moderation/restriction'
import { type NotificationsSlice, notificationsSlice } from '#/state/notifications/notifications'
import { type PresenceSlice, presenceSlice } from '#/state/presence/presence'
import { type FollowsAndBlocksSlice, followsAndBlocksSlice } from '#/state/profiles/followsAndBlocks'
import { type ReelsSlice, reelsSlice } from '#/state/reels/reels'
import { type RelationshipsSlice, relationshipsSlice } from '#/state/registry/relationships'
import { type SearchSlice, searchSlice } from '#/state/search/search'
import { type AccountSlice, accountSlice, forget } from '#/state/session/account'
import { type UnusedActionsSlice, unusedActionsSlice } from './unusedActions'

/**
 * A new family needs its type here and its creator in `useApp`. Names must differ between
 * families: of two equal keys the later spread wins at run time, though the type still promises
 * both. `slice.ts` imports this as a type only, which adds no import cycle at run time.
 */
export type AppState = AccountSlice &
  RelationshipsSlice &
  SearchSlice &
  RestrictionSlice &
  PostsSlice &
  ReelsSlice &
  CommentsSlice &
  ReelCommentsSlice &
  ReportsSlice &
  MessagingSlice &
  OutboxSlice &
  AssistantSlice &
  SeenMessagesSlice &
  AdsSlice &
  FollowsAndBlocksSlice &
  NotificationsSlice &
  PresenceSlice &
  ModerationSlice &
  UnusedActionsSlice

/** The shared state. Screens select what they draw: `useApp(state => state.posts)`. */
export const useApp = create<AppState>()((...tools) => ({
  ...accountSlice(...tools),
  ...relationshipsSlice(...tools),
  ...searchSlice(...tools),
  ...restrictionSlice(...tools),
  ...postsSlice(...tools),
  ...reelsSlice(...tools),
  ...commentsSlice(...tools),
  ...reelCommentsSlice(...tools),
  ...reportsSlice(...tools),
  ...messagingSlice(...tools),
  ...outboxSlice(...tools),
  ...assistantSlice(...tools),
  ...seenMessagesSlice(...tools),
  ...adsSlice(...tools),
  ...followsAndBlocksSlice(...tools),
  ...notificationsSlice(...tools),
  ...presenceSlice(...tools),
  ...moderationSlice(...tools),
  ...unusedActionsSlice(),
}))

/** Forgets everything held for a member, and ends what was opened for them. */
export const forgetMember = () => forget(useApp)
