import { useQuery } from '@tanstack/react-query'
import { useIsFocused } from 'expo-router'
import { changedRow } from '#/lib/changedRow'
import { type Media, uploadMedia } from '#/lib/media'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

const BUCKET = 'id-documents'
const SIGNED_FOR_S = 3600

const memberId = () => useApp.getState().currentUser?.id ?? ''

async function readSubmission(userId: string) {
  const { data } = await supabase
    .from('verification_documents')
    .select('id, document_url, status, submitted_at, reviewed_at, reviewed_by, rejection_reason')
    .match({ user_id: userId, document_type: 'government_id' })
    .order('submitted_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError()
  return data
}

export type Submission = NonNullable<Awaited<ReturnType<typeof readSubmission>>>

const LOOK_EVERY_MS = 10_000

/** The member's latest; null before the first. Followed while it is under review. */
export function useSubmission() {
  const userId = useApp(state => state.currentUser?.id)
  const isFocused = useIsFocused()
  return useQuery({
    queryKey: ['identity document', userId],
    queryFn: () => readSubmission(userId ?? ''),
    enabled: userId !== undefined,
    staleTime: 0,
    refetchInterval: ({ state }) => isFocused && state.data?.status === 'pending' && LOOK_EVERY_MS,
  })
}

/** Stores the image where only its owner and reviewers see it, and gives its name there. */
export async function uploadIdentityImage(photo: Media) {
  const path = `id_${memberId()}_${Date.now()}.jpg`
  await uploadMedia({ uri: photo.uri, type: 'image/jpeg' }, { bucket: BUCKET, path })
  return path
}

/** Deletes an image that wasn't handed in. Whatever stays behind is removed by the backend a day later. */
export async function discardIdentityImage(path: string) {
  const { error } = await supabase.storage.from(BUCKET).remove([path])
  if (error) console.warn('A replaced image stays for now:', error.message)
}

/** Hands an image in for review: anew, or in place of the rejected one. */
export async function submitIdentityImage(path: string, rejected: Submission | undefined) {
  const documents = supabase.from('verification_documents')
  const pending = { document_url: path, status: 'pending' }
  await changedRow(
    rejected
      ? documents
          .update({ ...pending, rejection_reason: null, reviewed_at: null, reviewed_by: null })
          .eq('id', rejected.id)
          .select('id')
      : documents.insert({ ...pending, user_id: memberId(), document_type: 'government_id' }).select('id'),
  )
}

export const reloadSubmission = () => queryClient.invalidateQueries({ queryKey: ['identity document'] })

/** An address at which the image can be seen for an hour. Old documents may hold one of the web. */
export const useIdentityImage = (documentUrl: string) =>
  useQuery({
    queryKey: ['identity image', documentUrl],
    queryFn: async () => {
      if (/^https?:\/\//i.test(documentUrl)) return documentUrl
      const { data, error } = await supabase.storage.from(BUCKET).createSignedUrl(documentUrl, SIGNED_FOR_S)
      if (error) throw error
      return data.signedUrl
    },
    enabled: documentUrl !== '',
    staleTime: (SIGNED_FOR_S - 300) * 1000,
  })
