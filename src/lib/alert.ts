import { Alert } from 'react-native'

/** Tells the member something from outside the screens. */
export const showAlert = (title: string, message: string) => Alert.alert(title, message)
