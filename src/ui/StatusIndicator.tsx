import { View } from 'react-native'

const presences = new Map([
  ['online', { name: 'Online', color: '#4CAF50' }],
  ['away', { name: 'Away', color: '#FFC107' }],
  ['busy', { name: 'Busy', color: '#F44336' }],
])

export const presenceName = (status: string) => presences.get(status)?.name ?? 'Offline'
export const presenceColor = (status: string | null | undefined) =>
  presences.get(status ?? '')?.color ?? '#9E9E9E'

const sizes = new Map([
  ['small', { diameter: 10, ring: 2 }],
  ['medium', { diameter: 12, ring: 2.5 }],
])

interface Props {
  status: string | null | undefined
  /** `small`, `medium` or `large`. */
  size?: string
  /** The white ring that sets the dot off from the picture. */
  showBorder?: boolean
}

/** The presence dot on the lower right corner of whatever holds it. */
export function StatusIndicator({ status, size = 'medium', showBorder = true }: Props) {
  const { diameter, ring } = sizes.get(size) ?? { diameter: 14, ring: 3 }
  return (
    <View
      style={{
        position: 'absolute',
        right: -1,
        bottom: -1,
        zIndex: 1,
        width: diameter,
        height: diameter,
        borderRadius: diameter / 2,
        borderWidth: showBorder ? ring : 0,
        borderColor: '#FFFFFF',
        backgroundColor: presenceColor(status),
      }}
    />
  )
}
