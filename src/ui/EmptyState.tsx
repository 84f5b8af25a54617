/*
 * Fills the place of content that is missing with an icon on a round ground, a heading and, where
 * given, a text and an action. `ErrorState` is the same layout with wording and an icon for a
 * failed load, and adds a retry button only if it is told how to retry.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from './Button'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Text } from './Text'
import { type ToneName, useTheme } from './theme'

interface Props {
  icon?: IconName
  /**
   * Colours both the icon and the tinted circle behind it, so the two stay matched.
   */
  tone?: ToneName
  title: string
  text?: string | undefined
  /** What to do about it, usually a `Button`. */
  action?: ReactNode
}

/** Nothing here yet, and why. */
export function EmptyState({ icon = 'file-tray-outline', tone = 'primary', title, text, action }: Props) {
  const { tones } = useTheme()
  return (
    <View style={styles.state}>
      <View style={[styles.icon, { backgroundColor: tones[tone].tint }]}>
        <Icon name={icon} size={34} color={tones[tone].text} />
      </View>
      <Text variant="heading" align="center">
        {title}
      </Text>
      {text && (
        <Text color="secondary" align="center">
          {text}
        </Text>
      )}
      {action}
    </View>
  )
}

interface ErrorProps {
  title?: string
  text?: string
  /**
   * Called without arguments, so a function with optional parameters, such as a query's refetch,
   * doesn't receive the press event.
   */
  onRetry?: () => unknown
}

/** It could not be loaded. */
export const ErrorState = ({
  title = "This didn't load",
  text = 'Please check your connection and try again.',
  onRetry,
}: ErrorProps) => (
  <EmptyState
    icon="cloud-offline-outline"
    tone="neutral"
    title={title}
    text={text}
    action={onRetry && <Button title="Try again" variant="tinted" icon="refresh" onPress={() => onRetry()} />}
  />
)

/**
 * `flexGrow` takes up the spare height of the parent, which is what centres the content
 * vertically; `maxWidth` keeps the lines short in a wide window.
 */
const styles = StyleSheet.create({
  state: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    gap: space.m,
    maxWidth: 380,
    paddingVertical: space.xxxl,
    paddingHorizontal: space.xl,
  },
  icon: {
    width: 76,
    height: 76,
    marginBottom: space.xs,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
