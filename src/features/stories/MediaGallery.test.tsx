/*
 * Renders the gallery over a mocked media library in which the first asset and the first album
 * reject when read. It checks that the others still appear and that the permission is requested
 * once, before and after an album is chosen.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render } from '@testing-library/react-native'
import * as library from 'expo-media-library'
import { MediaGallery } from './MediaGallery'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
// Empty is enough, as no tile is pressed here; a test that chooses a photo needs preparePhoto and
// the rest.
jest.mock('#/lib/media', () => ({}))
jest.mock('expo-media-library', () => {
  // Being async, it rejects instead of throwing at the call, as a failed read of a file would.
  const damaged = async () => {
    throw new Error('The file has no size.')
  }
  const asset = (id: string, getInfo: () => Promise<object>) => ({ id, getInfo })
  // Each step returns the query itself, so the chain can be built in any order and ends in `exe`.
  class Query {
    within = () => this
    orderBy = () => this
    limit = () => this
    album = () => this
    exe = async () => [
      asset('1', damaged),
      asset('2', async () => ({ uri: 'file:///2.jpg', mediaType: 'image', width: 4, height: 3 })),
    ]
  }
  const albums = [
    { id: 'a', getTitle: damaged },
    { id: 'b', getTitle: async () => 'Holidays' },
  ]
  // The gallery uses Album both with `new` and for the static `getAll`, so a mock function carries
  // that method.
  const Album = Object.assign(jest.fn(), { getAll: async () => albums })
  return {
    Album,
    Query,
    AssetField: {},
    MediaType: { IMAGE: 'image', VIDEO: 'video' },
    getPermissionsAsync: jest.fn(async () => ({ granted: false })),
    requestPermissionsAsync: jest.fn(async () => ({ granted: true, accessPrivileges: 'limited' })),
  }
})

test('asks for photos once, and shows them and the albums though one of each is damaged', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {})
  // Without garbage collection time, no cache timer outlives the test.
  const client = new QueryClient({ defaultOptions: { queries: { gcTime: 0 } } })
  const screen = render(
    <QueryClientProvider client={client}>
      <MediaGallery onChoose={() => {}} />
    </QueryClientProvider>,
  )
  // Of assets '1' and '2', the first rejects, which leaves one tile.
  expect(await screen.findAllByLabelText('Photo')).toHaveLength(1)
  // The media and the albums are loaded at the same time and both need the permission, yet they
  // share one request.
  expect(library.requestPermissionsAsync).toHaveBeenCalledTimes(1)

  // From here on the check itself says granted, so loading the album's photos must not raise the
  // count of requests.
  jest.mocked(library.getPermissionsAsync).mockResolvedValue({ granted: true } as never)
  fireEvent.press(screen.getByText('Gallery'))
  fireEvent.press(await screen.findByText('Holidays'))
  expect(await screen.findAllByLabelText('Photo')).toHaveLength(1)
  expect(library.requestPermissionsAsync).toHaveBeenCalledTimes(1)
  jest.restoreAllMocks()
})
