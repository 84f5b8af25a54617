import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, reloadStaffLists, useStaffPages } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import type { ToneName } from '#/ui/theme'

export type ReportStatus = 'pending' | 'reviewing' | 'resolved' | 'dismissed'

export const reportTones = new Map<string, ToneName>([
  ['pending', 'warning'],
  ['reviewing', 'primary'],
  ['resolved', 'success'],
])

const readPage = (status: ReportStatus | null) => {
  const rows = supabase.from('false_relationship_reports').select(
    `id, reason, evidence_urls, status, resolution, resolved_by, created_at,
     relationship:relationships(partner_name, type, status),
     reporter:users!false_relationship_reports_reported_by_fkey(full_name),
     resolver:users!false_relationship_reports_resolved_by_fkey(full_name)`,
  )
  return status ? rows.eq('status', status) : rows
}
export type FalseReport = NonNullable<Awaited<ReturnType<typeof readPage>>['data']>[number]

export const useFalseReports = (status: ReportStatus | null) =>
  useStaffPages<FalseReport>(['false_relationship_reports', status], last =>
    readBehind(last, 'created_at', readPage(status), PAGE),
  )

export const isOpen = ({ status }: FalseReport) => status !== 'resolved' && status !== 'dismissed'

export const dismissReport = (report: string, note: string, close: () => void) =>
  carryOut(
    () =>
      supabase
        .rpc('resolve_false_relationship_report', { report, verdict: 'dismissed', note })
        .throwOnError(),
    { done: 'Report dismissed successfully', close, failed: reasonOr('Failed to resolve report') },
  )

export async function resolveReport(report: string, note: string, close: () => void) {
  if (!note.trim()) return alert('Error', 'Please provide a resolution note')
  await carryOut(
    async () => {
      await supabase
        .rpc('resolve_false_relationship_report', { report, verdict: 'resolved', note })
        .throwOnError()
      // Asked before the success is told, and answered whenever staff get to it.
      askToEnd(report)
    },
    { done: 'Report resolved successfully', close, failed: reasonOr('Failed to resolve report') },
  )
}

/** A report that was upheld may end the relationship, for both partners. */
async function askToEnd(report: string) {
  const isToEnd = await confirm({
    title: 'Relationship Action',
    message: 'Would you like to end this relationship?',
    yes: 'Yes, End Relationship',
    no: 'No',
    destructive: true,
  })
  if (!isToEnd) return
  const { error } = await supabase.rpc('end_reported_relationship', { report })
  if (error) {
    console.error('Error ending relationship:', error)
    alert('Error', reasonOr('Failed to end relationship')(error))
  }
  await reloadStaffLists()
}
