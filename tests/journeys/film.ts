/*
 * Draws ten frames on a canvas in the page, records them with the browser's own MediaRecorder, and
 * returns the bytes as a named file of the shape that setFiles takes.
 */
import type { Page } from 'playwright-core'

/** A second of video as the browser itself records it, in one colour. */
export async function film(page: Page, color = '#C2185B') {
  const bytes = await page.evaluate(async fill => {
    const canvas = document.createElement('canvas')
    canvas.width = 72
    canvas.height = 128
    const pen = canvas.getContext('2d')
    const recorder = new MediaRecorder(canvas.captureStream(10), { mimeType: 'video/webm' })
    const parts: Blob[] = []
    recorder.ondataavailable = ({ data }) => parts.push(data)
    const ended = new Promise(resolve => {
      // Awaited after stop(), because the last data comes just before this event.
      recorder.onstop = resolve
    })
    recorder.start()
    for (let frame = 0; frame < 10 && pen; frame += 1) {
      pen.fillStyle = fill
      pen.fillRect(0, 0, 72, 128)
      pen.fillStyle = '#FFFFFF'
      // x runs from 0 to 63, so the square stays within 72.
      pen.fillRect(frame * 7, 60, 8, 8)
      await new Promise(resolve => setTimeout(resolve, 100))
    }
    recorder.stop()
    await ended
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
  }, color)
  return { name: 'film.webm', mimeType: 'video/webm', buffer: Buffer.from(bytes) }
}
