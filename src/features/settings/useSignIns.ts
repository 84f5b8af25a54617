/*
 * Reads a member's sign-ins through the query cache and ends single ones, with both sharing one
 * key.
 */
import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#/lib/queryClient'
import { endSignIn, readSignIns, type SignIn } from '#/lib/signIns'

const keyOf = (userId: string | undefined) => ['sign-ins', userId]

/** The devices on which the member is signed in, this one first. */
export const useSignIns = (userId: string | undefined) =>
  useQuery({
    queryKey: keyOf(userId),
    queryFn: () => readSignIns(userId as string),
    enabled: userId !== undefined,
    staleTime: 0,
  })

export async function endAndForget(userId: string, id: string) {
  // Has to succeed first: if it throws, the sign-in stays in the list. Afterwards the cached list
  // is filtered without another read.
  await endSignIn(id)
  queryClient.setQueryData<SignIn[]>(keyOf(userId), held => held?.filter(signIn => signIn.id !== id))
}
