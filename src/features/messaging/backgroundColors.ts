/** By what they are called to those who can't see them. */
export const backgroundColors = [
  ['#FFFFFF', 'White'],
  ['#F0F0F0', 'Light grey'],
  ['#E8F5E9', 'Mint'],
  ['#E3F2FD', 'Sky'],
  ['#FFF3E0', 'Apricot'],
  ['#FCE4EC', 'Rose'],
  ['#F3E5F5', 'Lavender'],
  ['#E0F2F1', 'Sea'],
  ['#FFF9C4', 'Lemon'],
  ['#FFEBEE', 'Blush'],
] as const

/**
 * Pairs of a hex value and a name, in the same shape as the list above, though in full colours
 * instead of pale ones. `as const` makes them read-only tuples of literals, so values and names
 * keep their exact types.
 */
export const overlayColors = [
  ['#000000', 'Black'],
  ['#FFFFFF', 'White'],
  ['#FF0000', 'Red'],
  ['#00FF00', 'Lime'],
  ['#0000FF', 'Blue'],
  ['#FFFF00', 'Yellow'],
  ['#FF00FF', 'Magenta'],
  ['#00FFFF', 'Cyan'],
  ['#FFA500', 'Orange'],
  ['#800080', 'Purple'],
  ['#FFC0CB', 'Pink'],
  ['#A52A2A', 'Brown'],
  ['#808080', 'Grey'],
  ['#000080', 'Navy'],
  ['#008000', 'Green'],
] as const
