import { use } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

const none = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the device keeps for itself at the window's edges; nothing where nobody says. */
export const useInsets = () => use(SafeAreaInsetsContext) ?? none
