import { draftOf, type FaceProvider, regenerationSummary, toRow } from './faceProviders'

jest.mock('#/lib/supabase', () => ({ supabase: {} }))

const azure = {
  id: 'a',
  name: 'Azure',
  provider_type: 'azure_face',
  azure_endpoint: 'https://azure.example',
  similarity_threshold: 0.85,
} as FaceProvider

test('a row holds the columns of its own type, and no credential that was left empty', () => {
  const edited = draftOf(azure)
  expect(toRow(edited, azure)).toEqual({
    name: 'Azure',
    provider_type: 'azure_face',
    azure_endpoint: 'https://azure.example',
    similarity_threshold: 0.85,
    max_results: 10,
    enabled: true,
  })
  // A stored key was entered for one address.
  const moved = { ...edited.texts, azure_endpoint: 'https://other.example' }
  expect(() => toRow({ ...edited, texts: moved }, azure)).toThrow('Azure Endpoint and Subscription Key')
  // Another type needs a credential of its own.
  const texts = { ...edited.texts, custom_api_endpoint: 'https://own.example' }
  expect(() => toRow({ ...edited, type: 'custom', texts }, azure)).toThrow('Custom API Endpoint and API Key')
  expect(() => toRow({ ...edited, name: '  ' }, azure)).toThrow('Please enter a provider name')

  const custom = { ...texts, custom_api_key: 'key' }
  const withConfig = (custom_config: string) =>
    toRow({ ...edited, type: 'custom', texts: { ...custom, custom_config } }, azure)
  expect(withConfig('{"model": 1}')).toMatchObject({ custom_config: { model: 1 } })
  expect(withConfig('')).not.toHaveProperty('custom_config')
  for (const wrong of ['{', '[]', '3']) expect(() => withConfig(wrong)).toThrow('Invalid JSON')
})

test('the summary lists five errors and says what Azure wants', () => {
  const errors = ['1', '2', '3', '4', '5', '6', '7']
  expect(regenerationSummary({ success: 3, failed: 7, errors })).toBe(
    'Regeneration complete!\n\n✅ Success: 3\n❌ Failed: 7\n\n\nErrors:\n1\n2\n3\n4\n5\n... and 2 more',
  )
  expect(regenerationSummary({ success: 1, failed: 0, errors: ['code UnsupportedFeature'] })).toMatch(
    /IMPORTANT:\n.*requires approval.*\n\nTo enable face matching:\n1\. Apply at: https:/s,
  )
})
