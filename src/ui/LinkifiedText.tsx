import type { StyleProp, TextStyle } from 'react-native'
import { externalLink } from './externalLink'
import { Text } from './Text'
import { readable, useTheme } from './theme'

interface Props {
  children: string | null | undefined
  style?: StyleProp<TextStyle>
  linkStyle?: StyleProp<TextStyle>
  numberOfLines?: number
}

// The group keeps the links among the pieces: every second piece is one. What ends the sentence or the bracket around an
// address is none of it.
const LINKS = /((?:https?:\/\/|www\.)(?:\([^\s()]*\)|[^\s()])*(?:\([^\s()]*\)|[^\s().,;:!?…'"’”»>*\]]))/

const addressOf = (link: string) => (link.startsWith('http') ? link : `https://${link}`)

/** A text whose web addresses can be pressed. */
export function LinkifiedText({ children, style, linkStyle, numberOfLines }: Props) {
  const { tones } = useTheme()
  const link = {
    color: readable('#1877F2', tones.surface, tones.page),
    textDecorationLine: 'underline',
  } as const
  const pieces = children ? children.split(LINKS) : []
  return (
    <Text style={style} numberOfLines={numberOfLines}>
      {pieces.map((piece, index) =>
        index % 2 ? (
          <Text
            // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text keep their places
            key={index}
            {...externalLink(addressOf(piece))}
            style={[style, link, linkStyle]}
          >
            {piece}
          </Text>
        ) : (
          piece
        ),
      )}
    </Text>
  )
}
