/*
 * Draws the wizard's payment step, where a member picks how to pay and attaches a reference and a
 * photo of the receipt, and the card that sums the draft up. The draft belongs to the caller: an
 * edit goes up through onChange as a partial change and comes back as props. Just the picked
 * photo's preview and the upload flag are kept here. The draft holds the proof's name, not an
 * address, so a stored proof goes through signedProof before it can be shown.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { longDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { pickMedia } from '#/lib/media'
import { decimalNumber } from '#/lib/numbers'
import { useApp } from '#/state/store'
import { Card } from '#/ui/Card'
import { Choices } from '#/ui/Choices'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { PhotoField } from '#/ui/PhotoField'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import type { AdDraft } from './adDraft'
import { accountLines, type PaymentMethod, signedProof, uploadProof } from './payments'
import type { StepProps } from './promoteSteps'

interface Props extends StepProps {
  /**
   * The whole query rather than its data, so that loading, failure and an empty offer can each be
   * told apart.
   */
  methods: UseQueryResult<PaymentMethod[]>
  /**
   * Worked out by the caller from the draft and the offer; undefined while the offer loads or when
   * the draft's choice is not in it.
   */
  method: PaymentMethod | undefined
}

/**
 * Data is looked at before the error, so a list that was once read stays usable when a later read
 * fails. An empty list is still data: it gets past the first branch and brings up the separate
 * empty state.
 */
export const PaymentStep = ({ draft, onChange, methods, method }: Props) => (
  <Card title="Payment">
    <Text variant="label">Select Payment Method</Text>
    {methods.data ? (
      <Choices
        label="Select Payment Method"
        options={methods.data.map(({ id, name, description, icon_emoji }) => ({
          value: id,
          title: name,
          leading: <Text aria-hidden>{icon_emoji || '💳'}</Text>,
          ...(description && { subtitle: description }),
        }))}
        value={method?.id}
        onChange={methodId => onChange({ methodId })}
      />
    ) : methods.isError ? (
      <ErrorState title="The payment methods did not load" onRetry={methods.refetch} />
    ) : (
      <Loading rows={2} />
    )}
    {methods.data?.length === 0 && (
      <EmptyState
        icon="card-outline"
        title="No payment methods yet"
        text="Ads can't be paid for right now. Please try again later."
      />
    )}
    {method && <HowToPay method={method} />}
    <Field
      label="Payment reference / transaction ID"
      placeholder="e.g. receipt #, transfer reference"
      autoComplete="off"
      maxLength={500}
      value={draft.reference}
      onChangeText={reference => onChange({ reference })}
    />
    <Proof draft={draft} onChange={onChange} />
  </Card>
)

function HowToPay({ method }: { method: PaymentMethod }) {
  const lines = accountLines(method.account_details)
  // A method with neither account lines nor instructions would otherwise leave an empty card.
  if (!lines.length && !method.instructions) return null
  return (
    <Card>
      {lines.length > 0 && <Text variant="label">Account Details:</Text>}
      {lines.map(({ label, value }) => (
        <Fact key={label} label={`${label}:`}>
          <Text variant="strong" selectable align="right" style={{ flexShrink: 1 }}>
            {value}
          </Text>
        </Fact>
      ))}
      {method.instructions && (
        <View>
          <Text variant="label">Instructions:</Text>
          <Text selectable>{method.instructions}</Text>
        </View>
      )}
    </Card>
  )
}

function Proof({ draft: { proof }, onChange }: StepProps) {
  const memberId = useApp(state => state.currentUser?.id)
  // The local address of a photo picked just now. It wins over the stored proof and is lost when
  // the step unmounts; after that the draft's proof name brings the picture back through the
  // query.
  const [preview, setPreview] = useState<string>()
  const [isUploading, setUploading] = useState(false)
  // Runs just for a proof that has no local preview. A query that is switched off and has no data
  // still counts as pending, which is why the busy flag below repeats the same two conditions.
  const stored = useQuery({
    queryKey: ['payment proof', proof],
    queryFn: () => signedProof(proof),
    enabled: proof !== '' && !preview,
  })

  const uploadPaymentProof = async () => {
    try {
      const photo = await pickMedia({ crop: 'freely', quality: 0.8 })
      // Leaving the picker without a photo changes nothing; the finally block merely sets a flag
      // that is already false.
      if (!photo) return
      setUploading(true)
      // Thrown inside the try, so that a missing member ends in the same alert and cleanup as a
      // failed upload.
      if (!memberId) throw new Error('User not authenticated')
      setPreview(photo.uri)
      // The draft changes only once the upload has returned a name. If it throws, onChange is not
      // reached and an earlier proof stays in the draft.
      onChange({ proof: await uploadProof(photo, memberId) })
      alert('Success', 'Payment proof uploaded!')
    } catch (error) {
      console.warn('Failed to upload payment proof:', error)
      // Drops the photo that was not stored, so the picture shown is again the one the draft
      // names, if there is one.
      setPreview(undefined)
      alert('Error', reasonOf(error, 'Failed to upload payment proof'))
    } finally {
      setUploading(false)
    }
  }

  return (
    <View style={{ gap: space.s }}>
      <Text variant="label">Proof of payment</Text>
      {proof !== '' && !preview && stored.isError && (
        <ErrorState title="Your proof didn't load" onRetry={stored.refetch} />
      )}
      <PhotoField
        title="Upload receipt/screenshot"
        icon="cloud-upload-outline"
        ratio={0.75}
        uri={preview ?? (proof && stored.data)}
        busy={isUploading || (proof !== '' && !preview && stored.isPending)}
        onPick={uploadPaymentProof}
        onRemove={() => {
          // Both have to go: the preview alone would keep the picture on screen, and the proof
          // alone would have the query fetch it again.
          setPreview(undefined)
          onChange({ proof: '' })
        }}
      />
      {proof !== '' && (
        <Text variant="caption" color="secondary" numberOfLines={1}>
          {proof}
        </Text>
      )}
      <Text variant="small" color="secondary">
        Upload a screenshot or photo of your payment receipt for admin verification.
      </Text>
    </View>
  )
}

/**
 * Shows the budgets as decimalNumber reads them, which is also how fieldsOf stores them, so
 * members see the amounts that will be saved. An untouched new draft reads "$5 / day, total $20".
 */
export function ReviewCard({ draft, method }: { draft: AdDraft; method: PaymentMethod | undefined }) {
  const lines = [
    ['Title', draft.title],
    ['Description', draft.description],
    ['Placement', draft.placement],
    ['Budget', `$${decimalNumber(draft.dailyBudget)} / day, total $${decimalNumber(draft.totalBudget)}`],
    ['Schedule', `${longDate(draft.startDate) || '-'} → ${longDate(draft.endDate) || '-'}`],
    ['CTA', draft.ctaType],
    [
      'Targeting',
      [
        draft.locations || 'anywhere',
        draft.interests || 'broad',
        draft.gender,
        `${draft.ageMin}-${draft.ageMax}`,
      ].join(' | '),
    ],
    ['Payment', `${method?.name ?? 'Manual'} / ref ${draft.reference || '-'}`],
  ] as const
  return (
    <Card title="Review">
      {lines.map(([label, value]) => (
        <Fact key={label} inline label={`${label}:`} value={value} />
      ))}
    </Card>
  )
}
