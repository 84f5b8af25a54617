/*
 * Renders texts and checks which pieces become links, in order, and which address each one opens
 * when pressed.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { openBrowserAsync } from 'expo-web-browser'
import { LinkifiedText } from './LinkifiedText'

// Stands in for the real module, so a press opens no browser and its arguments can be checked.
jest.mock('expo-web-browser', () => ({ openBrowserAsync: jest.fn(async () => ({})) }))

test.each([
  ['See www.example.org. Or not', ['www.example.org']],
  ['https://a.b/?q=1, http://c.d', ['https://a.b/?q=1', 'http://c.d']],
  ['Look (https://a.org/map).', ['https://a.org/map']],
  ['https://a.org/Ring_(jewellery)?', ['https://a.org/Ring_(jewellery)']],
  ['“www.a.org”, it says', ['www.a.org']],
  ['https://a.org/?q=1&b=2#c/', ['https://a.org/?q=1&b=2#c/']],
  ['HTTPS://a.b WWW.a.b javascript:alert(1)', []],
  ['', []],
])('the links of %j are %j', (text, links) => {
  render(<LinkifiedText>{text}</LinkifiedText>)
  // A link's only child is its text. `queryAllByRole` gives an empty array where `getAllByRole`
  // would throw, which the rows without links need.
  expect(screen.queryAllByRole('link').map(link => link.props.children)).toEqual(links)
  for (const link of links) {
    fireEvent.press(screen.getByText(link))
    expect(openBrowserAsync).toHaveBeenLastCalledWith(link.replace(/^www/, 'https://www'))
  }
})
