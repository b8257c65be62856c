// Returns the picture of a person in the maze. Until it has loaded, or if there is none, returns a card with their
// address.
import { later } from '#common/clock.ts'
import { pictureOf } from '#games/people/pictures.ts'
import { chainPictureUrl } from '#people/pictures/references.ts'

const SIZE = 128
const MOST = 200
/** How long a card is shown in place of a picture that has failed to load. Then the picture is tried again. */
const RETRY_MS = 60_000
/**
 * The pictures that are kept, the oldest first. The key is the URL of the picture, or the person's address if they have
 * no picture.
 */
const faces = new Map<string, HTMLCanvasElement>()

export function faceOf(reference: string | null, address: string): HTMLCanvasElement {
  const url = chainPictureUrl(reference)
  const key = url ?? address
  const known = faces.get(key)
  if (known) return known
  for (const oldest of faces.keys()) {
    if (faces.size < MOST) break
    faces.delete(oldest)
  }
  const card = paintCard(address)
  faces.set(key, card)
  // Paint the picture on a new canvas. A change to the old one would not be shown.
  if (url)
    void pictureOf(url).then((picture) => {
      if (picture) faces.set(key, paintFace(picture))
      else later(RETRY_MS, () => faces.delete(key))
    })
  return card
}

function square(paint: (pen: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE
  const pen = canvas.getContext('2d')
  if (pen) paint(pen)
  return canvas
}

const paintFace = (picture: HTMLImageElement): HTMLCanvasElement =>
  square((pen) => {
    const { naturalWidth: width, naturalHeight: height } = picture
    const part = Math.min(width, height)
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(picture, (width - part) / 2, (height - part) / 2, part, part, 0, 0, SIZE, SIZE)
  })

const paintCard = (address: string): HTMLCanvasElement =>
  square((pen) => {
    pen.fillStyle = '#1c1628'
    pen.fillRect(0, 0, SIZE, SIZE)
    pen.strokeStyle = '#a984e8'
    pen.lineWidth = 4
    pen.strokeRect(4, 4, SIZE - 8, SIZE - 8)
    pen.fillStyle = '#ebe5f4'
    pen.font = 'bold 20px monospace'
    pen.textAlign = 'center'
    pen.fillText(address.slice(0, 6), SIZE / 2, 60)
    pen.fillText(address.slice(6, 12), SIZE / 2, 86)
  })
