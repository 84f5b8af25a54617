/*
 * Checks that a quoted text counts as an icon only if the glyph table has its name, so
 * no-such-icon drops out, and that assembled names throw.
 */
import { iconsIn } from './icons'

test('icons are found by their names, also where something chooses between them', () => {
  const source = `<Icon name={open ? 'heart' : "heart-outline"} /> const tab = { icon: 'no-such-icon' }`
  expect(iconsIn(source)).toEqual(['heart', 'heart-outline'])
})

test('a name that is put together ends the build', () => {
  // biome-ignore lint/suspicious/noTemplateCurlyInString: this is source
  expect(() => iconsIn('name={`${shape}-outline`}')).toThrow('Write the names of icons out')
})
