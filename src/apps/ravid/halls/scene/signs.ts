// Paints the signs over doors, and the cards and pictures in frames.
import { fitText, hsl, type Pen, UI_FONT, wrapLines } from '#games/world3d/painting.ts'

export function drawDoorSign(
  pen: Pen,
  w: number,
  h: number,
  hue: number,
  text: string,
  note: string,
  strong: boolean,
): void {
  pen.fillStyle = strong ? hsl(hue, 0.55, 0.3) : hsl(hue, 0.35, 0.13)
  pen.fillRect(0, 0, w, h)
  pen.strokeStyle = strong ? hsl(hue, 0.75, 0.75) : hsl(hue, 0.75, 0.6)
  pen.lineWidth = 6
  pen.strokeRect(3, 3, w - 6, h - 6)
  pen.fillStyle = '#fff6e6'
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  const size = fitText(pen, text, w - 40, 700, UI_FONT, 46, 22)
  const lines = pen.measureText(text).width > w - 40 ? wrapLines(pen, text, w - 40, 2) : [text]
  const middle = note ? h * 0.4 : h / 2
  lines.forEach((line, at) => {
    pen.fillText(line, w / 2, middle + (at - (lines.length - 1) / 2) * 1.05 * size)
  })
  if (!note) return
  pen.font = `500 26px ${UI_FONT}`
  pen.fillStyle = '#e9d9c0'
  pen.fillText(note, w / 2, h * 0.8, w - 40)
}

interface Item {
  label: string
  note: string
}

export function drawItemCard(pen: Pen, w: number, h: number, hue: number, { label, note }: Item): void {
  const paper = pen.createLinearGradient(0, 0, 0, h)
  paper.addColorStop(0, '#fbf3e4')
  paper.addColorStop(1, '#efe2cb')
  pen.fillStyle = paper
  pen.fillRect(0, 0, w, h)
  pen.fillStyle = hsl(hue, 0.6, 0.45)
  pen.fillRect(0, 0, w, 14)
  let size = 44
  const write = () => {
    pen.font = `700 ${size}px ${UI_FONT}`
    return wrapLines(pen, label, w - 56, 5)
  }
  let lines = write()
  while (size > 26 && lines.length > 3) {
    size -= 4
    lines = write()
  }
  pen.fillStyle = '#2a2033'
  pen.textAlign = 'left'
  lines.forEach((line, at) => {
    pen.fillText(line, 28, 74 + at * size * 1.18)
  })
  pen.font = `500 26px ${UI_FONT}`
  pen.fillStyle = hsl(hue, 0.45, 0.35)
  pen.fillText(note, 28, h - 30)
}

export function drawItemPicture(
  pen: Pen,
  w: number,
  h: number,
  hue: number,
  { label, note }: Item,
  image: HTMLImageElement,
): void {
  pen.fillStyle = '#17121c'
  pen.fillRect(0, 0, w, h)
  pen.font = `700 26px ${UI_FONT}`
  const lines = wrapLines(pen, label, w - 40, 2)
  const foot = 40 + 30 * lines.length
  const scale = Math.min((w - 24) / image.width, (h - foot - 20) / image.height)
  const wide = image.width * scale
  const high = image.height * scale
  pen.drawImage(image, (w - wide) / 2, 10 + (h - foot - 20 - high) / 2, wide, high)
  pen.fillStyle = '#efe2cb'
  pen.fillRect(0, h - foot, w, foot)
  pen.fillStyle = hsl(hue, 0.6, 0.45)
  pen.fillRect(0, h - foot, w, 6)
  pen.textAlign = 'left'
  pen.fillStyle = '#2a2033'
  lines.forEach((line, at) => {
    pen.fillText(line, 20, h - foot + 38 + 30 * at)
  })
  pen.font = `500 18px ${UI_FONT}`
  pen.fillStyle = hsl(hue, 0.45, 0.35)
  pen.fillText(note, 20, h - 12)
}
