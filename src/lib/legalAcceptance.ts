/*
 * Compares the active, required legal documents with the versions a member has accepted, and
 * stores new acceptances. The check leans towards letting people in: if either read fails,
 * everything counts as accepted. Saving first passes a session check whose strictness depends on
 * the context, then writes the row that the next check compares with the document's current
 * version.
 */
import { isAbortLikeError } from './authSupport'
import type { Database } from './database.types'
import { isDuplicate } from './isDuplicate'
import { supabase } from './supabase'
import { pause } from './timing'

export interface LegalDocument {
  id: string
  title: string
  slug: string
  content: string
  version: string
  isActive: boolean
  isRequired: boolean
  displayLocation: string[]
  createdAt: string
  updatedAt: string
  createdBy?: string
  lastUpdatedBy?: string
}

/**
 * hasAllRequired is true exactly when both lists are empty. A document stands in one list at most,
 * since the first holds those without an acceptance and the second those with one.
 */
export interface LegalAcceptanceStatus {
  hasAllRequired: boolean
  /** Active required documents that the member never accepted. */
  missingDocuments: LegalDocument[]
  /** Those accepted in another version than the current one. */
  needsReAcceptance: LegalDocument[]
}

/**
 * Stored with the acceptance; "signup" also selects the lenient session check in maySave.
 */
type AcceptanceContext = 'signup' | 'manual' | 'update' | 'relationship_registration'

type LegalDocumentRow = Database['public']['Tables']['legal_documents']['Row']

/** A new account's session may take a moment to reach the backend's tables. */
const SIGN_UP_DELAY_MS = 1000

/**
 * Null columns are evened out here: no display location becomes an empty list, no author becomes
 * undefined.
 */
export function toLegalDocument(row: LegalDocumentRow): LegalDocument {
  return {
    id: row.id,
    title: row.title,
    slug: row.slug,
    content: row.content,
    version: row.version,
    isActive: row.is_active,
    isRequired: row.is_required,
    displayLocation: row.display_location ?? [],
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    createdBy: row.created_by ?? undefined,
    lastUpdatedBy: row.last_updated_by ?? undefined,
  }
}

async function readRequiredDocuments() {
  const { data, error } = await supabase
    .from('legal_documents')
    .select('*')
    .eq('is_active', true)
    .eq('is_required', true)
  // The client hands errors back as values; throwing brings them to the catch in
  // checkUserLegalAcceptances.
  if (error) throw error
  return data.map(toLegalDocument)
}

async function readAcceptedVersions(userId: string) {
  const { data, error } = await supabase
    .from('user_legal_acceptances')
    .select('document_id, document_version')
    .eq('user_id', userId)
  if (error) throw error
  // Keyed by document, so that a missing key means never accepted and a differing value means
  // accepted in another version.
  return new Map(data.map(row => [row.document_id, row.document_version]))
}

/** When the backend can't be asked, nobody is locked out: everything counts as accepted. */
export async function checkUserLegalAcceptances(userId: string): Promise<LegalAcceptanceStatus> {
  try {
    const [required, accepted] = await Promise.all([readRequiredDocuments(), readAcceptedVersions(userId)])
    const missingDocuments = required.filter(document => !accepted.has(document.id))
    // Accepted "1.0" while the document is at "1.1" lands here. The versions are only compared for
    // equality, so going back to an earlier version asks for acceptance again too.
    const needsReAcceptance = required.filter(
      document => accepted.has(document.id) && accepted.get(document.id) !== document.version,
    )
    return {
      hasAllRequired: !missingDocuments.length && !needsReAcceptance.length,
      missingDocuments,
      needsReAcceptance,
    }
  } catch (error) {
    console.error('Error checking legal acceptances:', error)
    return { hasAllRequired: true, missingDocuments: [], needsReAcceptance: [] }
  }
}

/** Signing up goes on whatever the session says; the backend decides. */
async function prepareSignUpSession(userId: string) {
  await pause(SIGN_UP_DELAY_MS)
  const { data } = await supabase.auth.getSession()
  const sessionUserId = data.session?.user.id
  // Without a session there is nothing to refresh or compare, and maySave still answers true.
  if (!sessionUserId) return
  const { error } = await supabase.auth.refreshSession()
  if (error && error.message !== 'Auth session missing!') {
    console.warn('Session refresh error during signup:', error)
  }
  // Only a warning here, whereas isSignedInAs refuses to save on the same mismatch.
  if (sessionUserId !== userId) {
    console.warn(`Session user ID (${sessionUserId}) doesn't match provided userId (${userId}) during signup`)
  }
}

/**
 * Logs the first reason that applies and answers true only for an error-free session of this very
 * member.
 */
async function isSignedInAs(userId: string) {
  const { data, error } = await supabase.auth.getSession()
  const sessionUserId = data.session?.user.id
  if (error) {
    console.error('Session error when saving acceptance:', error)
  } else if (!sessionUserId) {
    console.error('No active session when trying to save legal acceptance')
  } else if (sessionUserId !== userId) {
    console.error(`Session user ID (${sessionUserId}) doesn't match provided userId (${userId})`)
  }
  return !error && sessionUserId === userId
}

async function maySave(userId: string, context: AcceptanceContext) {
  try {
    // The await keeps a rejection inside this try; a bare return would carry it past the catch
    // below.
    if (context !== 'signup') return await isSignedInAs(userId)
    await prepareSignUpSession(userId)
    return true
  } catch (error) {
    // An interrupted session check does not forbid saving, in any context; other errors do.
    if (isAbortLikeError(error)) return true
    console.error('Session check error when saving acceptance:', error)
    return false
  }
}

/** One row a member and document: a later version takes the earlier one's place. False when nothing was stored. */
export async function saveUserAcceptance(
  userId: string,
  documentId: string,
  documentVersion: string,
  context: AcceptanceContext,
): Promise<boolean> {
  if (!(await maySave(userId, context))) return false
  try {
    // The conflict target is the pair of member and document, so accepting "1.1" after "1.0"
    // overwrites version and context in the same row.
    const { error } = await supabase.from('user_legal_acceptances').upsert(
      {
        user_id: userId,
        document_id: documentId,
        document_version: documentVersion,
        context,
      },
      { onConflict: 'user_id,document_id' },
    )
    if (!error) return true
    if (isDuplicate(error)) {
      console.warn('Legal acceptance duplicate key (race/RLS), row already saved:', documentId)
      return true
    }
    throw error
  } catch (error) {
    // Callers meet three outcomes: true, false, or a rejection. An abort ends quietly in false,
    // while other errors are logged and thrown on.
    if (isAbortLikeError(error)) return false
    console.error('Error saving acceptance:', error)
    throw error
  }
}
