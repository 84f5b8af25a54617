/*
 * Reads reports of false relationships and stores the verdicts on them. Both verdicts go through
 * the same database function, which gets the report's id, the verdict and the note. Dismissing
 * sends them straight away, whereas resolving first insists on a note and may ask whether the
 * relationship should end.
 */
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { alert, showDialog } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import type { ToneName } from '#/ui/theme'

export type ReportStatus = 'pending' | 'reviewing' | 'resolved' | 'dismissed'

export const reportTones = new Map<string, ToneName>([
  ['pending', 'warning'],
  ['reviewing', 'primary'],
  ['resolved', 'success'],
])

/**
 * A report points to users twice, as reporter and as resolver, so each join has to name its
 * foreign key.
 */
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

/**
 * Everything but the two final statuses counts as open, so 'reviewing' can be decided just like
 * 'pending'.
 */
export const isOpen = ({ status }: FalseReport) => status !== 'resolved' && status !== 'dismissed'

/**
 * The note may be blank here, and nothing is said about the relationship.
 */
export const dismissReport = ({ id }: FalseReport, note: string, close: () => void) =>
  carryOut(
    () =>
      supabase
        .rpc('resolve_false_relationship_report', { report: id, verdict: 'dismissed', note })
        .throwOnError(),
    { done: 'Report dismissed successfully', close, failed: reasonOr('Failed to resolve report') },
  )

/** Upholds the report. Whether the relationship ends is decided in the same step, before anything is stored. */
export async function resolveReport({ id, relationship }: FalseReport, note: string, close: () => void) {
  // Spaces alone don't count as a note, but one that passes is sent as typed, untrimmed.
  if (!note.trim()) return alert('Error', 'Please provide a resolution note')
  // With no relationship, or one that has ended already, there is nothing to ask, and
  // end_relationship becomes false without a dialog.
  const isThere = relationship !== null && relationship.status !== 'ended'
  const end_relationship = isThere && (await askWhetherToEnd())
  // Only Cancel gives null. The comparison has to be exact, since a plain test for falsehood would
  // also stop at No, where the report is still to be resolved.
  if (end_relationship === null) return
  await carryOut(
    () =>
      supabase
        .rpc('resolve_false_relationship_report', { report: id, verdict: 'resolved', note, end_relationship })
        .throwOnError(),
    { done: 'Report resolved successfully', close, failed: reasonOr('Failed to resolve report') },
  )
}

/** For both partners. Null when staff think better of the whole decision. */
const askWhetherToEnd = () =>
  new Promise<boolean | null>(resolve =>
    showDialog({
      title: 'Relationship Action',
      message: 'Would you like to end this relationship?',
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(null) },
        { text: 'No', onPress: () => resolve(false) },
        { text: 'Yes, End Relationship', style: 'destructive', onPress: () => resolve(true) },
      ],
    }),
  )
