/*
 * Reads reported content page by page and carries out what staff decide about it. Each decision
 * ends in decide, which makes one backend call and rejects on an error; carryOut gets that call
 * along with the texts for the outcome. Deleting content and a full ban ask for confirmation
 * first, while warning, dismissing and banning from features start at once.
 */
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { nameOfFeature } from './features'

export const reportStatuses = ['pending', 'reviewing', 'resolved'] as const
export type ReportStatus = (typeof reportStatuses)[number]

/**
 * Builds a new query each time it is called. The Report type is taken from its result, so changing
 * the selected columns changes the type too.
 */
const rows = () =>
  supabase.from('reported_content').select(
    `id, content_type, reason, description, status, action_taken, created_at, snapshot,
     author:users!reported_content_reported_user_id_fkey(id, full_name, profile_picture)`,
  )
export type Report = NonNullable<Awaited<ReturnType<typeof rows>>['data']>[number]

/** Newest first; all of them without a status. */
export const useReports = (status: ReportStatus | null) =>
  useStaffPages<Report>(['reported_content', status], last =>
    readBehind(last, 'created_at', status ? rows().eq('status', status) : rows(), PAGE),
  )

type Decision = 'delete' | 'restrict' | 'ban' | 'warn' | 'dismiss'

/**
 * Spreading more when it is undefined adds nothing, so a warning sends just the report id and the
 * decision. A restriction also sends features and delete_content, whose names must match the
 * parameters of the database function.
 */
const decide = (
  report: Report,
  decision: Decision,
  more?: { features?: string[]; delete_content: boolean },
) => supabase.rpc('decide_report', { report: report.id, decision, ...more }).throwOnError()

const settle = (report: Report, decision: 'warn' | 'dismiss') =>
  carryOut(() => decide(report, decision), {
    done: `Report ${decision === 'warn' ? 'resolved' : 'dismissed'}`,
    failed: reasonOr('Failed to update report'),
  })

/** Sends the reported member a warning. */
export const resolveReport = (report: Report) => settle(report, 'warn')
export const dismissReport = (report: Report) => settle(report, 'dismiss')

export async function handleDeleteReportedContent(report: Report) {
  // Declining ends here, before anything is sent.
  const isSure = await confirm({
    title: 'Delete Content',
    message: 'Are you sure you want to delete this content?',
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  // The report's status from before the call picks the text: for one already resolved only the
  // deletion is news.
  await carryOut(() => decide(report, 'delete'), {
    done: report.status === 'resolved' ? 'Content deleted' : 'Report resolved',
    failed: reasonOr('Failed to delete content'),
  })
}

/**
 * Expects at least one feature, as the success text lists their names; BanUserModal keeps its
 * button disabled while none is chosen.
 */
export const handleBanFeatures = (
  report: Report,
  features: string[],
  delete_content: boolean,
  close: () => void,
) =>
  carryOut(
    async () => {
      await decide(report, 'restrict', { features, delete_content })
      alert('Success', 'Report resolved')
    },
    {
      done: `User has been banned from: ${features.map(nameOfFeature).join(', ')}`,
      close,
      failed: reasonOr('Failed to add restrictions'),
    },
  )

export async function handleFullBan(report: Report, delete_content: boolean, close: () => void) {
  const isSure = await confirm({
    title: 'Full Ban',
    message: `Are you sure you want to ban ${report.author?.full_name || 'this user'} from all features?`,
    yes: 'Ban',
    destructive: true,
  })
  // Returns without calling close, so whoever opened the ban dialog finds it as it was.
  if (!isSure) return
  await carryOut(
    async () => {
      await decide(report, 'ban', { delete_content })
      alert('Success', 'Report resolved')
    },
    { done: 'User has been fully banned', close, failed: reasonOr('Failed to ban user') },
  )
}
