const DEFAULT_COUNTRY = '1'
const LOCAL_LENGTH = 10

/**
 * The one form in which numbers are stored, compared and searched: "+" and 10 to 15 digits, or null. Takes what people
 * type: "00" in front is "+", and the "(0)" of "+44 (0)20 7946 0958" is for calls within the country.
 * `private.canonical_phone` in the database follows the same rule.
 */
export function normalizePhoneNumber(
  phone: string | null | undefined,
  defaultCountry = DEFAULT_COUNTRY,
): string | null {
  const kept = (phone ?? '')
    .replace(/^(\s*(?:\+|00)[^(]*)\(0\)/, '$1')
    .replace(/[^0-9+]/g, '')
    .replace(/^00/, '+')
  if (!kept) return null

  const carriesCountry = kept.startsWith('+') || kept.length > LOCAL_LENGTH
  const digits = (carriesCountry ? kept : defaultCountry + kept).replace(/\D/g, '')
  return digits.length >= 10 && digits.length <= 15 ? `+${digits}` : null
}

export function comparePhoneNumbers(
  one: string | null | undefined,
  other: string | null | undefined,
  defaultCountry = DEFAULT_COUNTRY,
): boolean {
  const canonical = normalizePhoneNumber(one, defaultCountry)
  return canonical !== null && canonical === normalizePhoneNumber(other, defaultCountry)
}

/** "international", "national", or anything else for the last seven digits. What is no phone number stays as typed. */
export function formatPhoneNumberForDisplay(
  phone: string | null | undefined,
  format = 'international',
): string {
  const digits = normalizePhoneNumber(phone)?.slice(1)
  if (!digits) return phone ?? ''

  const isNorthAmerican = digits.length === 11 && digits.startsWith('1')
  const local = `(${digits.slice(1, 4)}) ${digits.slice(4, 7)}-${digits.slice(7)}`
  if (format === 'international') {
    return isNorthAmerican ? `+1 ${local}` : `+${digits.replace(/^(...)(...)(...)/, '$1 $2 $3 ')}`
  }
  if (format === 'national') return isNorthAmerican ? local : digits
  return `${digits.slice(-7, -4)}-${digits.slice(-4)}`
}

/** The country code's digits; empty where the number has none, null where it is no phone number. */
export function extractCountryCode(phone: string | null | undefined): string | null {
  const digits = normalizePhoneNumber(phone)?.slice(1)
  if (!digits) return null
  if (digits.startsWith('33') && digits.length === 11) return '33'
  return digits.slice(0, Math.min(digits.length - LOCAL_LENGTH, 3))
}
