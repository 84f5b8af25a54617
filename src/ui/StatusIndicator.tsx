import { View } from 'react-native'

const fills = new Map([
  ['online', '#4CAF50'],
  ['away', '#FFC107'],
  ['busy', '#F44336'],
])

export const presenceColor = (status: string | null | undefined) => fills.get(status ?? '') ?? '#9E9E9E'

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
