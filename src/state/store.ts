import { create } from 'zustand'
import { type AccountSlice, accountSlice, forget } from './account'
import { type AdsSlice, adsSlice } from './ads'
import { type CommentsSlice, commentsSlice } from './comments'
import { type MessagingSlice, messagingSlice } from './messaging'
import { type ModerationSlice, moderationSlice } from './moderation'
import { type NotificationsSlice, notificationsSlice } from './notifications'
import { type OutboxSlice, outboxSlice } from './outbox'
import { type PostsSlice, postsSlice } from './posts'
import { type PresenceSlice, presenceSlice } from './presence'
import { type ReelCommentsSlice, reelCommentsSlice } from './reelComments'
import { type ReelsSlice, reelsSlice } from './reels'
import { type RelationshipsSlice, relationshipsSlice } from './relationships'
import { type ReportsSlice, reportsSlice } from './reports'
import { type RestrictionSlice, restrictionSlice } from './restriction'
import { type SearchSlice, searchSlice } from './search'
import { type SeenMessagesSlice, seenMessagesSlice } from './seenMessages'
import { type StandInsSlice, standInsSlice } from './standIns'
import { type TiesSlice, tiesSlice } from './ties'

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
  SeenMessagesSlice &
  AdsSlice &
  TiesSlice &
  NotificationsSlice &
  PresenceSlice &
  ModerationSlice &
  StandInsSlice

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
  ...seenMessagesSlice(...tools),
  ...adsSlice(...tools),
  ...tiesSlice(...tools),
  ...notificationsSlice(...tools),
  ...presenceSlice(...tools),
  ...moderationSlice(...tools),
  ...standInsSlice(),
}))

/** Forgets everything held for a member, and ends what was opened for them. */
export const forgetMember = () => forget(useApp)
