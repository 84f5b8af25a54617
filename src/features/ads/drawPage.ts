/*
 * Walks the elements of a laid out document in their order and repeats each on one PDF page: its
 * box first, then its picture, then its own text. All places come from the browser's layout, so
 * the document must be loaded and rendered before the call. The drawing functions share one Sheet.
 * The browser measures down from the top and a PDF up from the bottom, so they take each place
 * from the sheet's height and then scale it.
 */
import { PDFDocument, type PDFFont, type PDFPage, rgb, StandardFonts } from 'pdf-lib'

/** A4 at 96 to the inch; longer pages get as long a sheet. */
const SHEET_HEIGHT = 1123
/**
 * A computed style spells a missing ground this way. Without the comparison in drawBox, colorOf
 * would drop the alpha and fill such boxes black.
 */
const CLEAR = 'rgba(0, 0, 0, 0)'

interface Sheet {
  pdf: PDFDocument
  page: PDFPage
  regular: PDFFont
  bold: PDFFont
  /** From the browser's measures to the PDF's. */
  scale: number
  /**
   * In the browser's pixels, so places are subtracted from it before they are scaled.
   */
  height: number
}

/**
 * Draws a laid out HTML page into a PDF: grounds, borders, PNG pictures and text that can be searched. Only what simple
 * documents have.
 */
export async function drawPage(source: Document, width: number, scale: number) {
  const height = Math.max(SHEET_HEIGHT, source.documentElement.scrollHeight)
  const pdf = await PDFDocument.create()
  pdf.setTitle(source.title)
  const sheet: Sheet = {
    pdf,
    page: pdf.addPage([width * scale, height * scale]),
    regular: await pdf.embedFont(StandardFonts.Helvetica),
    bold: await pdf.embedFont(StandardFonts.HelveticaBold),
    scale,
    height,
  }
  // The loop below visits only what is inside the body, so the body's own ground is laid here,
  // under everything else.
  sheet.page.drawRectangle({
    width: width * scale,
    height: height * scale,
    color: colorOf(getComputedStyle(source.body).backgroundColor),
  })
  // Parents come before their children, so grounds end up beneath what they hold. Awaiting inside
  // the loop keeps that order.
  for (const element of Array.from(source.body.querySelectorAll('*'))) {
    drawBox(sheet, element)
    // A frame has its own constructors; an image in it is no instance of this window's
    // HTMLImageElement.
    if (element instanceof (source.defaultView as typeof window).HTMLImageElement) {
      await drawPicture(sheet, element.src, element.getBoundingClientRect())
    }
    for (const node of Array.from(element.childNodes)) {
      // Text of nested elements waits until those are visited, so nothing is written twice.
      if (node.nodeType === Node.TEXT_NODE) await drawText(sheet, node as Text, getComputedStyle(element))
    }
  }
  return pdf.save()
}

/**
 * "rgb(51, 102, 255)" becomes 0.2, 0.4 and 1. A fourth number, the alpha, is ignored, and missing
 * numbers count as 0.
 */
function colorOf(css: string) {
  const [red = 0, green = 0, blue = 0] = (css.match(/[\d.]+/g) ?? []).map(part => Number(part) / 255)
  return rgb(red, green, blue)
}

/** The element's ground and border; a lone upper border is a rule. */
function drawBox({ page, scale, height }: Sheet, element: Element) {
  const style = getComputedStyle(element)
  const box = element.getBoundingClientRect()
  const line = Number.parseFloat(style.borderTopWidth)
  const border = line > 0 && { borderColor: colorOf(style.borderTopColor), borderWidth: line * scale }
  const start = { x: box.left * scale, y: (height - box.top) * scale }

  // With no left border, the upper one becomes a line along the top edge and the box ends there.
  if (border && !Number.parseFloat(style.borderLeftWidth)) {
    page.drawLine({
      start,
      end: { ...start, x: box.right * scale },
      thickness: border.borderWidth,
      color: border.borderColor,
      ...(style.borderTopStyle === 'dashed' && { dashArray: [3, 3] }),
    })
    return
  }
  const hasGround = style.backgroundColor !== CLEAR
  if (!hasGround && !border) return
  const { width: w, height: h } = box
  // A radius of 999 on a box of 60 by 30 is cut to 15, which makes a pill; larger arcs would
  // overlap.
  const r = Math.min(Number.parseFloat(style.borderTopLeftRadius) || 0, w / 2, h / 2)
  const corner = (x: number, y: number) => `a${r},${r} 0 0 1 ${x},${y}`
  // The path is in browser pixels with y downwards from the upper left corner; pdf-lib turns it
  // over and scales it.
  page.drawSvgPath(
    `M${r},0 H${w - r} ${corner(r, r)} V${h - r} ${corner(-r, r)} H${r} ${corner(-r, -r)} V${r} ${corner(r, -r)} Z`,
    { ...start, scale, ...(hasGround && { color: colorOf(style.backgroundColor) }), ...border },
  )
}

async function drawPicture({ pdf, page, scale, height }: Sheet, png: string, place: DOMRect) {
  // A PDF image is placed by its lower left corner, hence the bottom of the place.
  page.drawImage(await pdf.embedPng(png), {
    x: place.left * scale,
    y: (height - place.bottom) * scale,
    width: place.width * scale,
    height: place.height * scale,
  })
}

/** The lines into which the browser broke a text, each with its place. */
function linesOf(text: Text) {
  const lines: { text: string; place: DOMRect }[] = []
  const range = text.ownerDocument.createRange()
  let from = 0
  // The range grows by one character at a time. When "ab cd" breaks after the space, "c" brings a
  // second top: "ab " stays as it was, "c" begins a new entry, and the next step replaces that
  // with "cd".
  for (let to = 1; to <= text.length; to++) {
    range.setStart(text, from)
    range.setEnd(text, to)
    // Rounding keeps tops that differ by a fraction of a pixel on one line.
    const isBroken = new Set(Array.from(range.getClientRects(), ({ top }) => Math.round(top))).size > 1
    if (isBroken) from = to - 1
    range.setStart(text, from)
    const line = { text: text.data.slice(from, to), place: range.getBoundingClientRect() }
    // After a break the line is appended; otherwise it takes the place of the last, shorter one.
    lines.splice(isBroken || !lines.length ? lines.length : -1, 1, line)
  }
  return lines.filter(line => line.text.trim() && line.place.width)
}

async function drawText(sheet: Sheet, node: Text, style: CSSStyleDeclaration) {
  const { page, scale, height } = sheet
  const font = Number(style.fontWeight) >= 600 ? sheet.bold : sheet.regular
  const size = Number.parseFloat(style.fontSize)
  for (const line of linesOf(node)) {
    const written = line.text.replace(/\s+/g, ' ').trim()
    const text = style.textTransform === 'uppercase' ? written.toUpperCase() : written
    try {
      // Measuring throws on a letter the font can't encode, before anything is drawn, so the
      // picture never doubles the text.
      const width = font.widthOfTextAtSize(text, size * scale)
      const room = line.place.width * scale
      // The baseline lies 0.35 of the letter size below the line's middle. With a height of 1123,
      // top 100, line height 20 and size 12, y is 1008.8 before scaling.
      page.drawText(text, {
        // This browser's letters may be a little wider or narrower than the PDF's.
        x: line.place.left * scale + (style.textAlign === 'right' ? room - width : 0),
        y: (height - line.place.top - line.place.height / 2 - size * 0.35) * scale,
        size: size * scale,
        font,
        color: colorOf(style.color),
      })
    } catch {
      // The PDF's own letters are Latin. Others are drawn by the browser, which has them.
      await drawPicture(sheet, pictureOf(text, style, line.place), line.place)
    }
  }
}

/**
 * Canvas pixels to one browser pixel: a line of 50 by 18 becomes a picture of 200 by 72.
 */
const SHARPNESS = 4

function pictureOf(text: string, style: CSSStyleDeclaration, { width, height }: DOMRect) {
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * SHARPNESS)
  canvas.height = Math.ceil(height * SHARPNESS)
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D
  // From here on the pen counts in browser pixels, so font size and places need no factor.
  pen.scale(SHARPNESS, SHARPNESS)
  pen.font = `${style.fontWeight} ${style.fontSize} ${style.fontFamily}`
  pen.fillStyle = style.color
  pen.textBaseline = 'middle'
  pen.fillText(text, 0, height / 2, width)
  return canvas.toDataURL('image/png')
}
