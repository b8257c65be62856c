// How an ad looks on a screen and on a banner. Without an ad, they show the city's own name.
import { TONES } from '#games/world3d/evening.ts'
import { type Pen, UI_FONT } from '#games/world3d/painting.ts'
import type { OasisAd } from '../../data/ads.ts'
import type { Picture } from '../glyphs.ts'

export const SCREEN = { width: 512, height: 320 } as const
export const BANNER = { width: 1024, height: 128 } as const

type Box = readonly [x: number, y: number, width: number, height: number]

/** Draws a picture as large as the box allows, in its own proportions. */
function drawWithin(pen: Pen, picture: Picture, [x, y, width, height]: Box): void {
  const scale = Math.min(width / picture.width, height / picture.height)
  const w = picture.width * scale
  const h = picture.height * scale
  pen.drawImage(picture, x + (width - w) / 2, y + (height - h) / 2, w, h)
}

export function paintScreen(pen: Pen, ad: OasisAd | null, picture: Picture | null): void {
  const { width, height } = SCREEN
  const write = (text: string, font: string, y: number) => {
    pen.font = `${font} ${UI_FONT}`
    pen.fillText(text, width / 2, y, width - 40)
  }
  const wash = pen.createLinearGradient(0, 0, 0, height)
  wash.addColorStop(0, 'rgb(120 80 220 / 0.42)')
  wash.addColorStop(1, 'rgb(240 110 170 / 0.3)')
  for (const ground of ['#150d24', wash]) {
    pen.fillStyle = ground
    pen.fillRect(0, 0, width, height)
  }
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.fillStyle = '#ece2ff'
  if (picture && ad?.shape === 'billboard') pen.drawImage(picture, 0, 0, width, height)
  else if (ad) {
    const says = ad.alt || (ad.booked ? 'An ad on the network' : 'The network')
    if (picture) drawWithin(pen, picture, [18, 14, width - 36, height - 64])
    if (picture) write(says, '600 26px', height - 26)
    else write(says, '600 44px', height / 2)
  } else {
    write('The Ravid', '600 40px', height / 2 - 18)
    write('at the Genesis', '400 24px', height / 2 + 26)
  }
  pen.strokeStyle = '#c9b4f5'
  pen.lineWidth = 6
  pen.strokeRect(3, 3, width - 6, height - 6)
}

export function paintBanner(pen: Pen, ad: OasisAd | null, picture: Picture | null): void {
  const { width, height } = BANNER
  pen.fillStyle = '#fbf0d8'
  pen.fillRect(0, 0, width, height)
  pen.strokeStyle = TONES.ink
  pen.lineWidth = 8
  pen.strokeRect(4, 4, width - 8, height - 8)
  pen.fillStyle = TONES.ink
  pen.textBaseline = 'middle'
  const says = (ad?.alt || 'The Ravid').toUpperCase()
  pen.textAlign = picture ? 'left' : 'center'
  pen.font = `800 ${picture ? 46 : 60}px ${UI_FONT}`
  if (!picture) {
    pen.fillText(says, width / 2, height / 2 + 4, width - 60)
    return
  }
  drawWithin(pen, picture, [24, 10, 0.62 * width - 24, height - 20])
  pen.fillText(says, 0.64 * width, height / 2 + 2, 0.34 * width)
}
