/*
 * Runs pickMedia and pickSeveral against a mocked image library and answers their dialogs as a
 * member would. Covered are a picture that fails to be re-encoded and a result left pending from
 * before.
 */
import * as picker from 'expo-image-picker'
import { answerDialog, firstDialog } from './dialogs'
import { pickMedia, pickSeveral } from './media'
import { reencode } from './mediaFiles'

jest.mock('./supabase', () => ({}))
jest.mock('./sendFile', () => ({}))
// Photos pass through unchanged unless a test makes one call fail.
jest.mock('./mediaFiles', () => ({ reencode: jest.fn(async photo => photo), secondsOf: async () => 3 }))
jest.mock('expo-image-picker', () => ({
  getPendingResultAsync: jest.fn(async () => null),
  requestMediaLibraryPermissionsAsync: async () => ({ granted: true }),
  launchImageLibraryAsync: jest.fn(),
}))

const photo = (uri: string): picker.ImagePickerAsset => ({ uri, type: 'image', width: 4, height: 3 })
const result = (...assets: picker.ImagePickerAsset[]): picker.ImagePickerResult => ({
  canceled: false,
  assets,
})
const library = jest.mocked(picker.launchImageLibraryAsync)

/** Presses a button of the dialog that is open, and gives its title. */
async function answer(text: string) {
  // Lets the promises already under way settle, so that the dialog is open before it is looked up.
  await new Promise(resolve => setTimeout(resolve, 0))
  const dialog = firstDialog()
  const button = dialog?.buttons?.find(one => one.text === text)
  if (dialog) answerDialog(dialog, button, '')
  return dialog?.title
}

test('a picture that cannot be read says so, and the others are taken', async () => {
  library.mockResolvedValue(result(photo('damaged'), photo('good')))
  // Only the first call rejects, which hits "damaged"; "good" gets the default again.
  jest.mocked(reencode).mockRejectedValueOnce(new Error('decode'))
  expect(await pickSeveral()).toMatchObject([{ uri: 'good' }])
  expect(await answer('OK')).toBe("This Picture Can't Be Read")
})

test('what was chosen while Android ended the app is offered to whoever chooses such a thing again', async () => {
  // Stays in force for all three rounds below, while each pending result is given once.
  library.mockResolvedValue(result(photo('another')))
  const pending = jest.mocked(picker.getPendingResultAsync)

  pending.mockResolvedValueOnce(result(photo('kept')))
  // Not awaited yet: the choice waits for the dialog, which is answered on the next line.
  const taken = pickMedia()
  expect(await answer('Use it')).toBe('Use what you chose before?')
  expect(await taken).toMatchObject({ uri: 'kept' })

  pending.mockResolvedValueOnce(result(photo('kept')))
  const other = pickMedia()
  await answer('Choose another')
  expect(await other).toMatchObject({ uri: 'another' })

  // A pending error is not offered: no dialog is answered here, and the library's picture is
  // returned.
  pending.mockResolvedValueOnce({ code: 'ERR', message: 'The camera failed.' })
  expect(await pickMedia()).toMatchObject({ uri: 'another' })
})
