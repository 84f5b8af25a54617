import { alert } from './dialogs'

export const saveTitle = 'Download'

/** The browser shows by itself that it saves the picture. */
export async function savePicture(
  url: string,
  { failed = 'Failed to save the picture. Please try again.' }: { failed?: string } = {},
) {
  try {
    const answer = await fetch(url)
    if (!answer.ok) throw new Error(`The picture's address answered ${answer.status}.`)
    const file = URL.createObjectURL(await answer.blob())
    const link = document.createElement('a')
    link.href = file
    link.download = new URL(url, location.href).pathname.split('/').pop() ?? 'image.jpg'
    link.click()
    // The browser may still be reading it.
    setTimeout(URL.revokeObjectURL, 60_000, file)
  } catch (error) {
    console.error('Download image error:', error)
    alert('Error', failed)
  }
}
