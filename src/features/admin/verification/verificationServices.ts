import { useIsMutating, useMutation, useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import { supabase } from '#/lib/supabase'

const COLUMNS = 'service_type, enabled, config, credential_stored'

/** How codes are sent, without the credentials: those are only ever written. */
export const useServices = () =>
  useQuery({
    queryKey: ['verification services'],
    queryFn: async () => {
      const { data, error } = await supabase
        .from('verification_service_configs')
        .select(COLUMNS)
        .order('service_type')
      if (error) {
        console.error('Failed to load configs:', error.message)
        throw error
      }
      return data.map(row => ({ ...row, config: row.config as Record<string, string> }))
    },
    // What is typed must not change under the hands of who types it.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  })

export type StoredService = NonNullable<ReturnType<typeof useServices>['data']>[number]

/** What was changed on the form. The backend keeps everything that isn't named here. */
export interface ServiceChanges {
  enabled?: boolean
  config: Record<string, string>
}

const SAVE = ['save verification service']

/** True while either service is being saved. */
export const useIsSaving = () => useIsMutating({ mutationKey: SAVE }) > 0

export const useSaveService = (service: string, provider: string) =>
  useMutation({
    mutationKey: SAVE,
    mutationFn: ({ enabled, config }: ServiceChanges) =>
      changedRow(
        supabase
          .from('verification_service_configs')
          .upsert(
            {
              service_type: service,
              provider,
              config,
              updated_at: new Date().toISOString(),
              ...(enabled !== undefined && { enabled }),
            },
            { onConflict: 'service_type' },
          )
          .select('credential_stored'),
      ),
  })
