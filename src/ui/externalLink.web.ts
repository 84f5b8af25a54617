import type { TextProps } from 'react-native'

/** A link as the browser knows it: opens beside the app, can be copied, shows where it leads. */
export const externalLink = (url: string) =>
  ({ href: url, hrefAttrs: { target: '_blank', rel: 'noopener noreferrer' } }) as TextProps

export async function openExternal(url: string) {
  if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener,noreferrer')
}
