/*
 * Makes the secret and backup codes for a second factor from the device's random bytes, and reads
 * whether the factor is enabled. The key is exported so that a screen can update the cached answer
 * after a change.
 */
import { useQuery } from '@tanstack/react-query'
import { getRandomBytes } from 'expo-crypto'
import { supabase } from '#/lib/supabase'

const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const DIGITS_AND_LETTERS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'
const SECRET_LENGTH = 16
const BACKUP_CODES = 10
const BACKUP_CODE_LENGTH = 8

/** Every letter of the alphabet is as likely as the next: bytes that would favour some are left out. */
function randomText(alphabet: string, length: number): string {
  // The largest multiple of the alphabet's length within 256. With 36 characters 256 % 36 is 4, so
  // bytes from 252 up are drawn again; with 32 the remainder is 0 and every byte counts.
  const fair = 256 - (256 % alphabet.length)
  let text = ''
  while (text.length < length) {
    const [byte = 0] = getRandomBytes(1)
    if (byte < fair) text += alphabet[byte % alphabet.length]
  }
  return text
}

export const generateSecret = () => randomText(BASE32, SECRET_LENGTH)

export const generateBackupCodes = () =>
  Array.from({ length: BACKUP_CODES }, () => randomText(DIGITS_AND_LETTERS, BACKUP_CODE_LENGTH))

export const twoFactorKey = (userId: string | undefined) => ['two factor', userId]

export const useTwoFactor = (userId: string | undefined) =>
  useQuery({
    queryKey: twoFactorKey(userId),
    enabled: Boolean(userId),
    queryFn: async () => {
      const { data, error } = await supabase
        .from('user_2fa')
        .select('enabled')
        .eq('user_id', userId ?? '')
        .maybeSingle()
      if (error) {
        console.error('Failed to load 2FA status:', error.message)
        throw error
      }
      // A member without a row has never set it up, which counts as off.
      return { enabled: data?.enabled ?? false }
    },
  })
