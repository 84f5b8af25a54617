import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'

interface Props {
  label: string
  icon?: IconName
  /** In place of an icon. */
  text?: string
  size?: number
  onPress: () => void
  children?: ReactNode
}

/** A round button over a story that is being made. */
export const StoryTool = ({ label, icon, text, size = 48, onPress, children }: Props) => (
  <Touchable aria-label={label} onPress={onPress} style={[styles.tool, { width: size, height: size }]}>
    {icon && <Icon name={icon} size={24} color="#FFFFFF" />}
    {text && (
      <Text variant="strong" color="white">
        {text}
      </Text>
    )}
    {children}
  </Touchable>
)

const styles = StyleSheet.create({
  tool: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    // Its edge shows where a photo leaves its black ground free.
    borderWidth: 1,
    borderColor: '#FFFFFF33',
    backgroundColor: '#00000080',
  },
})
