import { View } from 'react-native'
import { ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Skeleton } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { useIdentityImage } from './identityDocuments'

interface Props {
  /** As the document's row names it. Empty some time after the review. */
  documentUrl: string
  label: string
  badge?: 'checkmark' | 'time'
  /** In place of the shape of a card, for whoever has to read it. */
  height?: number
}

/** The photo of an identity document, whole. */
export function IdentityImage({ documentUrl, label, badge, height }: Props) {
  const { tones } = useTheme()
  const image = useIdentityImage(documentUrl)
  if (!documentUrl) return <Text color="secondary">The photo was deleted, as it is no longer needed.</Text>
  if (image.isPending) return <Skeleton height={height ?? 220} />
  if (image.isError) return <ErrorState title="The image didn't load" onRetry={image.refetch} />
  return (
    <View>
      <Photo
        uri={image.data}
        label={label}
        contentFit="contain"
        style={{ width: '100%', borderRadius: radius.l, ...(height ? { height } : { aspectRatio: 1.5 }) }}
      />
      {badge && (
        <View
          style={{
            position: 'absolute',
            top: space.m,
            right: space.m,
            padding: 6,
            borderRadius: radius.round,
            backgroundColor: tones[badge === 'time' ? 'warning' : 'success'].fill,
          }}
        >
          <Icon name={badge} size={20} color="#FFFFFF" />
        </View>
      )}
    </View>
  )
}
