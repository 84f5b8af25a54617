interface RisingHeart {
  left: `${number}%`
  size: number
  /** Milliseconds for the whole way, and until it sets out. */
  duration: number
  delay: number
}

/** Spread so that no two look alike. */
export const risingHearts: RisingHeart[] = Array.from({ length: 14 }, (_, index) => ({
  left: `${(index * 37 + 5) % 97}%`,
  size: 14 + ((index * 11) % 22),
  duration: 5200 + ((index * 1300) % 3800),
  delay: (index * 730) % 4600,
}))

export const heartColor = '#FFFFFF73'
