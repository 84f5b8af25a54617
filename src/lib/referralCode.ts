import AsyncStorage from '@react-native-async-storage/async-storage'

/** The code that a visitor arrived with waits on the device until their account records it. */
const KEY = '@tethervow/referral_code'

export const getStoredReferralCode = () => AsyncStorage.getItem(KEY).catch(() => null)

export const setStoredReferralCode = (code: string) =>
  AsyncStorage.setItem(KEY, code).catch(error => console.warn('Failed to store referral code:', error))

export const clearStoredReferralCode = () => AsyncStorage.removeItem(KEY).catch(() => {})
