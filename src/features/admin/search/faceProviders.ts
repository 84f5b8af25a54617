import { useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import type { Database } from '#/lib/database.types'
import type { Regeneration } from '#/lib/faceSearch'
import { settings } from '#/lib/settings'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'

/** The services that compare faces. Their credentials are written and never read. */

type Row = Database['public']['Tables']['face_matching_providers']['Row']
type Column = Extract<keyof Row, `${'aws' | 'azure' | 'google' | 'custom'}_${string}`>

interface ProviderField {
  column: Column
  label: string
  placeholder: string
  required?: boolean
  /** Kept when an edit leaves it empty and leads to the same address. */
  credential?: boolean
  lines?: number
  byDefault?: string
}

interface ProviderType {
  value: string
  title: string
  fields: ProviderField[]
  /** What to say when a required field is empty. */
  missing?: string
}

export const providerTypes: ProviderType[] = [
  { value: 'local', title: 'Local (Free - No API Keys)', fields: [] },
  {
    value: 'aws_rekognition',
    title: 'AWS Rekognition',
    missing: 'Please enter AWS Access Key ID and Secret Access Key',
    fields: [
      {
        column: 'aws_access_key_id',
        label: 'AWS Access Key ID *',
        placeholder: 'AKIAIOSFODNN7EXAMPLE',
        required: true,
      },
      {
        column: 'aws_secret_access_key',
        label: 'AWS Secret Access Key *',
        placeholder: 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY',
        required: true,
        credential: true,
      },
      { column: 'aws_region', label: 'AWS Region', placeholder: 'us-east-1', byDefault: 'us-east-1' },
    ],
  },
  {
    value: 'azure_face',
    title: 'Azure Face API',
    missing: 'Please enter Azure Endpoint and Subscription Key',
    fields: [
      {
        column: 'azure_endpoint',
        label: 'Azure Endpoint *',
        placeholder: 'https://your-resource.cognitiveservices.azure.com',
        required: true,
      },
      {
        column: 'azure_subscription_key',
        label: 'Azure Subscription Key *',
        placeholder: 'Your subscription key',
        required: true,
        credential: true,
      },
    ],
  },
  {
    value: 'google_vision',
    title: 'Google Cloud Vision',
    missing: 'Please enter Google Project ID and Credentials JSON',
    fields: [
      {
        column: 'google_project_id',
        label: 'Google Project ID *',
        placeholder: 'your-project-id',
        required: true,
      },
      {
        column: 'google_credentials_json',
        label: 'Google Credentials JSON *',
        placeholder: '{"type": "service_account", ...}',
        required: true,
        credential: true,
        lines: 6,
      },
    ],
  },
  {
    value: 'custom',
    title: 'Custom Provider',
    missing: 'Please enter Custom API Endpoint and API Key',
    fields: [
      {
        column: 'custom_api_endpoint',
        label: 'API Endpoint *',
        placeholder: 'https://api.example.com/face-match',
        required: true,
      },
      {
        column: 'custom_api_key',
        label: 'API Key *',
        placeholder: 'Your API key',
        required: true,
        credential: true,
      },
      { column: 'custom_config', label: 'Custom Config (JSON)', placeholder: '{"model": "v1"}', lines: 4 },
    ],
  },
]

export const getProviderTypeLabel = (type: string) =>
  providerTypes.find(({ value }) => value === type)?.title ?? type

const COLUMNS =
  'id, name, provider_type, is_active, enabled, similarity_threshold, max_results, aws_access_key_id, aws_region, azure_endpoint, google_project_id, custom_api_endpoint, custom_config'

export const useFaceProviders = () =>
  useQuery({
    queryKey: ['staff', 'face_matching_providers'],
    queryFn: async () => {
      const { data, error } = await supabase
        .from('face_matching_providers')
        .select(COLUMNS)
        .order('created_at', { ascending: false })
      if (error) {
        console.error('Failed to load providers:', error)
        throw error
      }
      return data
    },
    staleTime: 0,
  })

export type FaceProvider = NonNullable<ReturnType<typeof useFaceProviders>['data']>[number]

/** What the form holds: all texts, also those of other types than the chosen one. */
export interface ProviderDraft {
  name: string
  type: string
  texts: Partial<Record<Column, string>>
  similarityThreshold: number
  maxResults: number
  enabled: boolean
}

export function draftOf(provider?: FaceProvider): ProviderDraft {
  const { custom_config: config = null, ...stored }: Partial<FaceProvider> = provider ?? {}
  const texts: ProviderDraft['texts'] = { custom_config: config ? JSON.stringify(config, null, 2) : '' }
  for (const { column, byDefault = '' } of providerTypes.flatMap(({ fields }) => fields)) {
    texts[column] ??= ((stored as Partial<Row>)[column] as string | null) || byDefault
  }
  return {
    name: provider?.name ?? '',
    type: provider?.provider_type ?? 'local',
    texts,
    similarityThreshold: provider?.similarity_threshold ?? 0.7,
    maxResults: provider?.max_results ?? 10,
    enabled: provider?.enabled ?? true,
  }
}

const ADDRESSES = ['azure_endpoint', 'custom_api_endpoint'] as const

/** The row to write, with the columns of its own type only. Throws what the form still needs. */
export function toRow({ name, type, texts, ...rest }: ProviderDraft, stored?: FaceProvider) {
  if (!name.trim()) throw new Error('Please enter a provider name')
  const { fields = [], missing } = providerTypes.find(({ value }) => value === type) ?? {}
  const columns: Record<string, unknown> = {}
  // The backend sends a stored key only to the address that it was entered for.
  const isSamePlace =
    stored?.provider_type === type &&
    ADDRESSES.every(column => !texts[column] || texts[column] === stored[column])
  for (const { column, required, credential } of fields) {
    const text = texts[column] ?? ''
    if (required && !text.trim() && !(credential && isSamePlace)) throw new Error(missing)
    if (column === 'custom_config') {
      if (text.trim()) columns[column] = parseConfig(text)
    } else if (text || !credential) {
      columns[column] = text
    }
  }
  return {
    ...columns,
    name,
    provider_type: type,
    similarity_threshold: rest.similarityThreshold,
    max_results: rest.maxResults,
    enabled: rest.enabled,
  }
}

function parseConfig(text: string): object {
  try {
    const config = JSON.parse(text)
    if (typeof config === 'object' && config && !Array.isArray(config)) return config
  } catch {}
  throw new Error('Invalid JSON in custom config')
}

export function saveProvider(row: ReturnType<typeof toRow>, id: string | undefined, savedBy: string) {
  const saved = { ...row, created_by: savedBy }
  return id
    ? changedRow(supabase.from('face_matching_providers').update(saved).eq('id', id).select('id'))
    : storeOnce('face_matching_providers', saved, ['id'])
}

/** The backend puts the others out of use in the same step. */
export const activateProvider = (id: string) =>
  changedRow(supabase.from('face_matching_providers').update({ is_active: true }).eq('id', id).select('id'))

export const deleteProvider = (id: string) =>
  changedRow(supabase.from('face_matching_providers').delete().eq('id', id).select('id'))

const LISTED_ERRORS = 5

/** What staff read after all faces were described anew. */
export function regenerationSummary({ success, failed, errors }: Regeneration): string {
  const parts = [`Regeneration complete!\n\n✅ Success: ${success}\n❌ Failed: ${failed}\n`]
  if (errors.some(error => /Azure Face API approval|requires approval|UnsupportedFeature/.test(error))) {
    parts.push(
      [
        '\n\n⚠️ IMPORTANT:',
        'Azure Face API requires approval for face detection/matching.',
        '',
        'To enable face matching:',
        `1. Apply at: ${settings.faceAccessUrl}`,
        '2. Wait for approval (5-10 business days)',
        '3. Run regeneration again after approval',
        '',
        'Note: Image URLs are stored and will be processed after approval.',
      ].join('\n'),
    )
  }
  if (errors.length) parts.push(`\n\nErrors:\n${errors.slice(0, LISTED_ERRORS).join('\n')}`)
  if (errors.length > LISTED_ERRORS) parts.push(`\n... and ${errors.length - LISTED_ERRORS} more`)
  return parts.join('')
}
