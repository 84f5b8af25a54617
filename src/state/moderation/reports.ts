/*
 * Stores a member's report about content or a profile as a pending row, and answers null when
 * nobody is signed in or storing it fails.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import { storeOnce } from '#/lib/storeOnce'
import type { Slice } from '#/state/slice'

type ReportedType = 'post' | 'reel' | 'comment' | 'message' | 'profile'

interface Actions {
  /** `contentId` is empty for a profile. */
  reportContent(
    contentType: ReportedType,
    contentId: string | null | undefined,
    reportedUserId: string,
    reason: string,
    description?: string | null,
  ): Promise<Row<'reported_content'> | null>
}

export type ReportsSlice = Actions

export const reportsSlice: Slice<ReportsSlice> = (_set, get) => ({
  reportContent: (contentType, contentId, reportedUserId, reason, description) =>
    attempt('Report content error:', null, async () => {
      const me = get().currentUser
      if (!me) return null
      // An empty, null or undefined `contentId` is stored as null in each case, so reports about a
      // profile all look the same. The reporter is taken from the store, not from the caller.
      return storeOnce('reported_content', {
        reporter_id: me.id,
        reported_user_id: reportedUserId,
        content_type: contentType,
        content_id: contentId || null,
        reason,
        description,
        status: 'pending',
      })
    }),
})
