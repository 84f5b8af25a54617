const WIDTH = 794
/** CSS counts 96 to the inch, PDF 72. */
const POINT = 72 / 96

/** Makes a PDF of an HTML page and downloads it under that name. */
export async function savePdf(page: string, name: string) {
  const frame = await layOut(page)
  try {
    // Fetched with the first receipt; nobody else needs it.
    const { drawPage } = await import('./drawPage')
    const bytes = await drawPage(frame.contentDocument as Document, WIDTH, POINT)
    const link = document.createElement('a')
    link.href = URL.createObjectURL(new Blob([bytes as BlobPart], { type: 'application/pdf' }))
    link.download = name
    link.click()
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  } finally {
    frame.remove()
  }
}

/** The page as this browser sets it, out of sight. */
async function layOut(page: string) {
  const frame = document.createElement('iframe')
  frame.style.cssText = `position: fixed; left: -${2 * WIDTH}px; width: ${WIDTH}px; height: 1123px; border: 0`
  frame.setAttribute('aria-hidden', 'true')
  frame.tabIndex = -1
  frame.srcdoc = page
  const loaded = new Promise(resolve => {
    frame.onload = resolve
  })
  document.body.append(frame)
  await loaded
  return frame
}
