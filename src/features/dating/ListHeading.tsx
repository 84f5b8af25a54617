/*
 * Sets a title over a secondary line, with room below to part them from the list.
 */
import { View } from 'react-native'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Props {
  title: string
  text: string
}

export const ListHeading = ({ title, text }: Props) => (
  <View style={{ gap: space.xs, paddingBottom: space.l }}>
    <Text variant="title">{title}</Text>
    <Text color="secondary">{text}</Text>
  </View>
)
