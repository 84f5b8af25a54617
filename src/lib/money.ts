/** "USD 25.00" */
export const moneyInWords = (amount: number | null | undefined, currency: string | null | undefined) =>
  `${currency || 'USD'} ${(amount ?? 0).toFixed(2)}`
