import { Directory, File, Paths } from 'expo-file-system'
import { printToFileAsync } from 'expo-print'
import { shareAsync } from 'expo-sharing'

/** Makes a PDF of an HTML page and offers to save or send it under that name. */
export async function savePdf(page: string, name: string) {
  const printed = new File((await printToFileAsync({ html: page })).uri)
  const folder = new Directory(Paths.cache, 'receipts')
  folder.create({ intermediates: true, idempotent: true })
  const file = new File(folder, name)
  if (file.exists) file.delete()
  printed.move(file)
  await shareAsync(file.uri, { mimeType: 'application/pdf', UTI: 'com.adobe.pdf' })
}
