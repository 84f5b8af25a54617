import { gradient } from './gradient'

/** The brand's ground, the same in every theme. */
export const brandBlue = '#1557B0'
export const brandGround = {
  backgroundColor: brandBlue,
  ...gradient(`165deg, #1A6FE0 0%, ${brandBlue} 55%, #0F3F86 100%`),
}
