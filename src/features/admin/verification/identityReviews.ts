/*
 * Reads identity documents page by page for staff and carries out their decisions on them.
 * useIdentityReviews asks readPage for each page, which takes the documents from readDocuments and
 * adds each member's name and email. The last review of one page is where the next one starts, so
 * the order of statuses has to stay the same between pages. Approving and rejecting go through
 * database functions and leave the messages to carryOut.
 */
import { readMembers } from '#/features/admin/readMembers'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

/** In the order in which the list shows them: what waits comes first. */
export const documentStatuses = ['pending', 'approved', 'rejected'] as const
export type DocumentStatus = (typeof documentStatuses)[number]

/**
 * Kept as a function of its own because the Document type is derived from its result: a column
 * added to the select appears in the type as well.
 */
const documentsOf = (status: string) =>
  supabase
    .from('verification_documents')
    .select('id, user_id, document_type, document_url, status, submitted_at, reviewed_at, rejection_reason')
    .eq('status', status)
type Document = NonNullable<Awaited<ReturnType<typeof documentsOf>>['data']>[number]

export interface IdentityReview extends Document {
  fullName: string
  email: string
  /** The first of its status. */
  leads: boolean
}

/** A page goes on with the next status where one ends. */
async function readDocuments(statuses: readonly string[], last: Document | null) {
  const documents: Document[] = []
  // A later page starts at the status where the one before ended. With last approved, begun is 1
  // and pending is not read again.
  const begun = last ? statuses.indexOf(last.status) : 0
  for (const status of statuses.slice(begun)) {
    // What the page still lacks. If PAGE were 20 and 15 pending documents were found, the approved
    // ones would be asked for 5.
    const missing = PAGE - documents.length
    if (missing === 0) break
    // The position counts just within its own status. A following status is read from its
    // beginning, as submitted_at starts over there.
    const behind = last?.status === status ? last : null
    documents.push(...(await readBehind(behind, 'submitted_at', documentsOf(status), missing)))
  }
  return documents
}

async function readPage(statuses: readonly string[], last: IdentityReview | null) {
  const documents = await readDocuments(statuses, last)
  // One call covers the members of the whole page, which saves a request per document.
  const members = await readMembers(documents.map(({ user_id }) => user_id))
  return documents.map((document, index): IdentityReview => {
    const member = members.find(({ id }) => id === document.user_id)
    // The first document of a page is compared with the last of the page before, so a status that
    // runs across two pages gets one leading row. On the very first page there is neither, and the
    // document leads. Names and emails that are missing or empty get a substitute text.
    return {
      ...document,
      fullName: member?.full_name || 'Unknown User',
      email: member?.email || 'No email',
      leads: (documents[index - 1] ?? last)?.status !== document.status,
    }
  })
}

/**
 * The status is part of the query key, so each filter keeps its own pages. Null means all
 * statuses, one after the other.
 */
export const useIdentityReviews = (status: DocumentStatus | null) =>
  useStaffPages<IdentityReview>(['verification_documents', status], last =>
    readPage(status ? [status] : documentStatuses, last),
  )

const NO_TABLE = [
  'The verification_documents table does not exist.',
  '',
  'Please run the database migration:',
  '',
  '1. Go to Supabase SQL Editor',
  "2. Run supabase-schema.sql or complete-database-setup.sql if you haven't already.",
].join('\n')

/**
 * Takes the message, else the code, else the whole error as JSON, so the alert has some text to
 * show. A missing table is recognized by its code or by the wording, and gets setup steps in place
 * of the error.
 */
export function tellThatLoadingFailed(error: Error & { code?: string }) {
  const text = error.message || (error.code ? `Error code: ${error.code}` : JSON.stringify(error))
  if (error.code === 'PGRST205' || text.includes('Could not find the table'))
    alert('Table Not Found', NO_TABLE)
  else alert('Error', `Failed to load ID verification requests:\n\n${text}`)
}

/**
 * When the question is answered with no, && stops here and nothing is sent. The document's URL as
 * it was loaded goes along as seen. throwOnError turns an error in the response into a rejection,
 * without which the call would resolve even when it failed.
 */
export const approveDocument = async ({ id, document_url: seen }: IdentityReview, close: () => void) =>
  (await confirm({
    title: 'Approve Verification',
    message: 'Are you sure you want to approve this ID verification?',
    yes: 'Approve',
  })) &&
  carryOut(() => supabase.rpc('approve_identity_document', { document: id, seen }).throwOnError(), {
    done: 'ID verification approved',
    close,
    failed: reasonOr('Failed to approve verification'),
  })

/**
 * Asks no question of its own: the caller hands in the reason and the call goes out at once.
 */
export const rejectDocument = (
  { id, document_url: seen }: IdentityReview,
  reason: string,
  close: () => void,
) =>
  carryOut(() => supabase.rpc('reject_identity_document', { document: id, reason, seen }).throwOnError(), {
    done: 'ID verification rejected',
    close,
    failed: reasonOr('Failed to reject verification'),
  })
