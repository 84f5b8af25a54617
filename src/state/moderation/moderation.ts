/*
 * Carries out what staff do to content and to the rules behind warnings, and lets members read the
 * infidelity reports that concern them. Staff writes go through `asStaff`, which looks up the role
 * of the signed-in member, hands their id to the write and answers true once it has finished. A
 * post or reel that was deleted or rejected is then dropped from the lists in the store. Words,
 * templates and reports are not held in the store, so whoever shows them reads them again after a
 * change. The mappers at the end turn rows into the types declared here.
 */
import { allPages } from '#/lib/allPages'
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'
import type { Slice } from '#/state/slice'

export type Severity = 'low' | 'medium' | 'high'
export type WordCategory = 'romantic' | 'intimate' | 'suspicious' | 'meetup' | 'secret' | 'general'

/**
 * `createdBy` is absent when the row names nobody.
 */
export interface TriggerWord {
  id: string
  wordPhrase: string
  severity: Severity
  category: WordCategory
  active: boolean
  createdBy?: string
  createdAt: string
  updatedAt: string
}

export interface WarningTemplate {
  id: string
  severity: Severity
  titleTemplate: string
  messageTemplate: string
  inChatWarningTemplate?: string
  description?: string
  active: boolean
  createdAt: string
  updatedAt: string
}

/**
 * `evidence` is whatever JSON the row holds, so its shape has to be checked before use.
 */
export interface InfidelityReport {
  id: string
  relationshipId: string
  userId: string
  partnerUserId: string
  reportType: string
  warningCount: number
  firstWarningAt?: string
  lastWarningAt?: string
  summary?: string
  evidence?: unknown
  status: string
  reviewedBy?: string
  reviewedAt?: string
  createdAt: string
}

/**
 * A field left out keeps its stored value. The id, the creator and the times can't be changed this
 * way.
 */
type WordChanges = Partial<Pick<TriggerWord, 'wordPhrase' | 'severity' | 'category' | 'active'>>
type TemplateChanges = Partial<
  Pick<
    WarningTemplate,
    'titleTemplate' | 'messageTemplate' | 'inChatWarningTemplate' | 'description' | 'active'
  >
>

/** All but `getInfidelityReports` are for staff; for others they answer false or an empty list at once. */
interface Actions {
  adminDeletePost(postId: string): Promise<boolean>
  adminRejectPost(postId: string, reason: string): Promise<boolean>
  adminDeleteReel(reelId: string): Promise<boolean>
  adminRejectReel(reelId: string, reason: string): Promise<boolean>
  getInfidelityReports(): Promise<InfidelityReport[]>
  getTriggerWords(): Promise<TriggerWord[]>
  addTriggerWord(wordPhrase: string, severity: Severity, category?: WordCategory): Promise<boolean>
  updateTriggerWord(id: string, changes: WordChanges): Promise<boolean>
  deleteTriggerWord(id: string): Promise<boolean>
  getWarningTemplates(): Promise<WarningTemplate[]>
  updateWarningTemplate(id: string, changes: TemplateChanges): Promise<boolean>
}

export type ModerationSlice = Actions

/**
 * Adding and updating both pass through here, so phrases are stored in one form: " Meet Me "
 * becomes "meet me". Spaces inside the phrase stay.
 */
const storedPhrase = (phrase: string) => phrase.toLowerCase().trim()

export const moderationSlice: Slice<ModerationSlice> = (set, get) => {
  // Every role but `user` counts as staff, so a role added later is staff here as well unless this
  // condition changes. Null stands both for a member without such a role and for nobody signed in.
  const staffId = () => {
    const me = get().currentUser
    return me && me.role !== 'user' ? me.id : null
  }

  /** Runs a staff write; anybody else gets false without a request. */
  const asStaff = (log: string, write: (staffId: string) => Promise<unknown>) =>
    attempt(log, false, async () => {
      // Read once, before the write, so the id that `addTriggerWord` stores as the creator is the
      // one that passed this check.
      const me = staffId()
      if (!me) return false
      // What the write resolves to is dropped. It has to throw to count as failed, so an error
      // that supabase merely returns must be thrown inside it.
      await write(me)
      return true
    })

  // Keyed by the same kinds as `table`, so that `remove` and `reject` can pick the list that
  // belongs to the table they wrote to.
  const takeDown = {
    post: (id: string) => set(state => ({ posts: state.posts.filter(post => post.id !== id) })),
    reel: (id: string) => set(state => ({ reels: state.reels.filter(reel => reel.id !== id) })),
  }

  // Posts and reels have the same columns here, so that the client's types of one serve for both.
  const table = (kind: 'post' | 'reel') => supabase.from(`${kind}s` as 'posts')

  const remove = (kind: 'post' | 'reel', id: string) =>
    asStaff(`Admin delete ${kind} error:`, async () => {
      // A delete whose filter matches no row is no error to the backend. Selecting the id makes it
      // return the rows it deleted, which is what `changedRow` has to go by. Because this is
      // awaited first, a failure that throws leaves the post or reel in the store.
      await changedRow(table(kind).delete().eq('id', id).select('id'))
      takeDown[kind](id)
    })

  // Unlike `remove`, this keeps the row and stores the verdict and the reason in it; only the copy
  // in the store goes.
  const reject = (kind: 'post' | 'reel', id: string, reason: string) =>
    asStaff(`Admin reject ${kind} error:`, async () => {
      const verdict = { moderation_status: 'rejected', moderation_reason: reason }
      // What was edited meanwhile waits for review already.
      const published = { id, moderation_status: 'approved' }
      // The status is part of the update's own filter instead of being read beforehand, so no edit
      // can slip in between the check and the write. A row that is no longer approved matches
      // nothing and keeps its status.
      await changedRow(table(kind).update(verdict).match(published).select('id'))
      takeDown[kind](id)
    })

  return {
    adminDeletePost: postId => remove('post', postId),
    adminRejectPost: (postId, reason) => reject('post', postId, reason),
    adminDeleteReel: reelId => remove('reel', reelId),
    adminRejectReel: (reelId, reason) => reject('reel', reelId, reason),

    getInfidelityReports: () =>
      attempt('Get infidelity reports error:', [], async () => {
        const me = get().currentUser
        if (!me) return []
        // A report names two members, and either may read it: for the id "a" the filter takes rows
        // where `user_id` or `partner_user_id` is "a". The newest report comes first.
        const { data, error } = await supabase
          .from('infidelity_reports')
          .select()
          .or(`user_id.eq.${me.id},partner_user_id.eq.${me.id}`)
          .order('created_at', { ascending: false })
        if (error) throw error
        return data.map(toInfidelityReport)
      }),

    getTriggerWords: () =>
      attempt('Get trigger words error:', [], async () => {
        if (!staffId()) return []
        return readTriggerWords()
      }),

    addTriggerWord: (wordPhrase, severity, category = 'general') =>
      asStaff('Add trigger word error:', async me => {
        const word = {
          word_phrase: storedPhrase(wordPhrase),
          severity,
          category,
          active: true,
          created_by: me,
        }
        // An insert needs no `changedRow`: it either stores the row or returns an error.
        const { error } = await supabase.from('trigger_words').insert(word)
        if (error) throw error
      }),

    updateTriggerWord: (id, { wordPhrase, severity, category, active }) =>
      asStaff('Update trigger word error:', async () => {
        // Undefined has to stay undefined, because such fields are left out of the JSON that is
        // sent and their columns stay as they are. Changing only `active` to false thus sends
        // nothing but `active`.
        const word_phrase = wordPhrase === undefined ? undefined : storedPhrase(wordPhrase)
        const changes = { word_phrase, severity, category, active }
        await changedRow(supabase.from('trigger_words').update(changes).eq('id', id).select('id'))
      }),

    deleteTriggerWord: id =>
      asStaff('Delete trigger word error:', async () => {
        await changedRow(supabase.from('trigger_words').delete().eq('id', id).select('id'))
      }),

    getWarningTemplates: () =>
      attempt('Get warning templates error:', [], async () => {
        if (!staffId()) return []
        return readWarningTemplates()
      }),

    updateWarningTemplate: (id, changes) =>
      asStaff('Update warning template error:', async () => {
        // Fields that are undefined are not sent, so they can't clear a column; an empty text is
        // sent and stored as such. The severity can't be changed here.
        const columns = {
          title_template: changes.titleTemplate,
          message_template: changes.messageTemplate,
          in_chat_warning_template: changes.inChatWarningTemplate,
          description: changes.description,
          active: changes.active,
        }
        await changedRow(supabase.from('warning_templates').update(columns).eq('id', id).select('id'))
      }),
  }
}

// For the screens that keep them, which have to tell a failure from an empty list.

export async function readTriggerWords() {
  // Pages are cut out of the result by position, so the query needs its order: without one, a row
  // could turn up on two pages or on none.
  const rows = await allPages((from, to) =>
    supabase.from('trigger_words').select().order('severity').order('word_phrase').range(from, to),
  )
  return rows.map(toTriggerWord)
}

export async function readWarningTemplates() {
  // `throwOnError` makes a failed query reject instead of returning an error beside null data.
  // `getWarningTemplates` turns that into an empty list; whoever calls this directly has to handle
  // the rejection.
  const { data } = await supabase
    .from('warning_templates')
    .select()
    .order('severity', { ascending: false })
    .throwOnError()
  return data.map(toWarningTemplate)
}

/**
 * The casts check nothing while running: a severity or category outside the unions would be passed
 * on as it is stored.
 */
const toTriggerWord = (row: Row<'trigger_words'>): TriggerWord => ({
  id: row.id,
  wordPhrase: row.word_phrase,
  severity: row.severity as Severity,
  category: row.category as WordCategory,
  active: row.active,
  createdBy: row.created_by ?? undefined,
  createdAt: row.created_at,
  updatedAt: row.updated_at,
})

const toWarningTemplate = (row: Row<'warning_templates'>): WarningTemplate => ({
  id: row.id,
  severity: row.severity as Severity,
  titleTemplate: row.title_template,
  messageTemplate: row.message_template,
  inChatWarningTemplate: row.in_chat_warning_template ?? undefined,
  description: row.description ?? undefined,
  active: row.active,
  createdAt: row.created_at,
  updatedAt: row.updated_at,
})

/**
 * Only null becomes undefined. An empty summary, or evidence that is 0 or false, is kept.
 */
const toInfidelityReport = (row: Row<'infidelity_reports'>): InfidelityReport => ({
  id: row.id,
  relationshipId: row.relationship_id,
  userId: row.user_id,
  partnerUserId: row.partner_user_id,
  reportType: row.report_type,
  warningCount: row.warning_count,
  firstWarningAt: row.first_warning_at ?? undefined,
  lastWarningAt: row.last_warning_at ?? undefined,
  summary: row.summary ?? undefined,
  evidence: row.evidence ?? undefined,
  status: row.status,
  reviewedBy: row.reviewed_by ?? undefined,
  reviewedAt: row.reviewed_at ?? undefined,
  createdAt: row.created_at,
})
