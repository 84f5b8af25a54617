import { alert } from '#/lib/dialogs'

export const saveTitle = 'Download'

/** The browser shows by itself that it saves the picture. */
export async function savePicture(url: string) {
  try {
    const answer = await fetch(url)
    if (!answer.ok) throw new Error(`The picture's address answered ${answer.status}.`)
    const file = URL.createObjectURL(await answer.blob())
    const link = document.createElement('a')
    link.href = file
    link.download = url.split('/').pop() ?? 'image.jpg'
    link.click()
    // The browser may still be reading it.
    setTimeout(URL.revokeObjectURL, 60_000, file)
  } catch (error) {
    console.error('Download image error:', error)
    alert('Error', 'Failed to save the picture. Please try again.')
  }
}
