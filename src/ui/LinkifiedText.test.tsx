import { render } from '@testing-library/react-native'
import { LinkifiedText } from './LinkifiedText'

test.each([
  ['Look (https://a.org/map).', 'https://a.org/map'],
  ['https://a.org/Ring_(jewellery)?', 'https://a.org/Ring_(jewellery)'],
  ['“www.a.org”, it says', 'www.a.org'],
  ['https://a.org/?q=1&b=2#c/', 'https://a.org/?q=1&b=2#c/'],
])('in %j the link is %s', async (text, link) => {
  const { findByText } = render(<LinkifiedText>{text}</LinkifiedText>)
  await findByText(link)
})
