import { StyleSheet } from 'react-native'
import { Text } from './Text'

/** What only a screen reader says, where the eye sees it by place or colour. */
export const Spoken = ({ text }: { text: string }) => <Text style={styles.unseen}>{text}</Text>

const styles = StyleSheet.create({
  // Without any size it would not be read.
  unseen: { position: 'absolute', width: 1, height: 1, overflow: 'hidden' },
})
