import { useState } from 'react'
import { View } from 'react-native'
import { Decisions } from '#/features/admin/Decisions'
import { StaffGate } from '#/features/admin/StaffGate'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { alert, confirm } from '#/lib/dialogs'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { FaceProviderSheet } from './FaceProviderSheet'
import {
  activateProvider,
  deleteProvider,
  type FaceProvider,
  getProviderTypeLabel,
  regenerationSummary,
  useFaceProviders,
} from './faceProviders'

/** Where admins say which service compares faces. */
export const FaceMatchingProvidersScreen = () => (
  <StaffGate title="Face Matching" text="Only Admins can manage face matching providers" atLeast="admin">
    <FaceMatchingProviders />
  </StaffGate>
)

function FaceMatchingProviders() {
  const providers = useFaceProviders()
  const [form, setForm] = useState<{ provider?: FaceProvider }>()
  const hasActive = providers.data?.some(provider => provider.is_active && provider.enabled)

  return (
    <Screen
      title="Face Matching Providers"
      footer={providers.data && <Button title="Add Provider" icon="add" onPress={() => setForm({})} />}
    >
      <Text color="secondary">Configure face recognition services</Text>
      {hasActive && <RegenerateButton />}
      {providers.isPending && <Loading rows={3} />}
      {providers.isError && !providers.data && (
        <ErrorState
          title="Failed to load providers"
          text={providers.error.message || undefined}
          onRetry={providers.refetch}
        />
      )}
      {providers.data?.length === 0 && (
        <EmptyState
          icon="scan-outline"
          title="No providers configured"
          text="Add a provider to enable face matching"
        />
      )}
      {providers.data?.map(provider => (
        <ProviderCard key={provider.id} provider={provider} onEdit={() => setForm({ provider })} />
      ))}
      {form && <FaceProviderSheet provider={form.provider} onClose={() => setForm(undefined)} />}
    </Screen>
  )
}

function ProviderCard({ provider, onEdit }: { provider: FaceProvider; onEdit: () => void }) {
  const { id, name, provider_type, is_active, enabled, similarity_threshold, max_results } = provider

  const handleSetActive = () =>
    carryOut(() => activateProvider(id), {
      done: 'Provider activated successfully',
      failed: reasonOr('Failed to activate provider'),
    })

  const handleDeleteProvider = async () => {
    const isSure = await confirm({
      title: 'Delete Provider',
      message: 'Are you sure you want to delete this provider?',
      yes: 'Delete',
      destructive: true,
    })
    if (!isSure) return
    await carryOut(() => deleteProvider(id), {
      done: 'Provider deleted successfully',
      failed: reasonOr('Failed to delete provider'),
    })
  }

  return (
    <Card>
      <View style={{ flexDirection: 'row', gap: space.s }}>
        <View style={{ flex: 1 }}>
          <Text variant="heading">{name}</Text>
          <Text variant="small" color="secondary">
            {getProviderTypeLabel(provider_type)}
          </Text>
        </View>
        {is_active && <Badge title="Active" tone="success" icon="checkmark-circle" />}
        {!enabled && <Badge title="Disabled" />}
      </View>
      <Facts>
        <Fact inline label="Similarity Threshold:" value={`${Math.round(similarity_threshold * 100)}%`} />
        <Fact inline label="Max Results:" value={String(max_results ?? 'All')} />
      </Facts>
      <Decisions
        about={name}
        decisions={[
          ...(is_active ? [] : [{ title: 'Activate', tone: 'success' as const, take: handleSetActive }]),
          { title: 'Edit', take: async () => onEdit() },
          { title: 'Delete', tone: 'danger', take: handleDeleteProvider },
        ]}
      />
    </Card>
  )
}

function RegenerateButton() {
  const [running, setRunning] = useState(false)

  const handleRegenerateEmbeddings = async () => {
    const isSure = await confirm({
      title: 'Regenerate Face Embeddings',
      message:
        'This will regenerate face embeddings for all relationships with face photos. This may take several minutes. Continue?',
      yes: 'Regenerate',
    })
    if (!isSure) return
    setRunning(true)
    try {
      const { regenerateAllFaceEmbeddings } = await import('#/lib/faceSearch')
      alert('Regeneration Complete', regenerationSummary(await regenerateAllFaceEmbeddings()))
    } catch (error) {
      console.error('Failed to regenerate embeddings:', error)
      alert('Error', reasonOr('Failed to regenerate face embeddings')(error))
    }
    setRunning(false)
  }

  return (
    <Button
      title={running ? 'Regenerating...' : 'Regenerate Embeddings'}
      icon="refresh"
      variant="tinted"
      loading={running}
      onPress={handleRegenerateEmbeddings}
    />
  )
}
