// Texts and bars in a 3D scene that always face the player.
import { CanvasTexture, Sprite, SpriteMaterial, SRGBColorSpace } from 'three'
import { LINE_HEIGHT, layOutLabel } from './label-layout.ts'

const FONT = '"IBM Plex Sans", "Inter Variable", system-ui, sans-serif'
/** How wide one pixel of a label is, in units of the scene. */
const UNITS_A_PIXEL = 0.0042
/** Makes the 3D engine draw labels after the rest of the scene. */
const ORDER = 10

interface TextSpriteOptions {
  /** The font's size, in the label's pixels. */
  readonly size?: number
  readonly pad?: number
  /** The widest that a line may be. */
  readonly maxW?: number
  /** A round face before the text. */
  readonly pic?: HTMLImageElement | null
  /** A badge after the text. */
  readonly badge?: HTMLCanvasElement | null
  /** Colours of the background and the text. */
  readonly bg?: string
  readonly fg?: string
}

/** A sprite with its own picture, and with its normal width and height in the scene. */
export interface PictureSprite extends Sprite {
  readonly wide: number
  readonly high: number
}

let measuring: CanvasRenderingContext2D | null | undefined

export function textSprite(text: string, options: TextSpriteOptions = {}): PictureSprite {
  const { size = 40, pad = 14, maxW = 900, pic = null, badge = null } = options
  const { bg = 'rgb(16 12 24 / 78%)', fg = '#f6f1ff' } = options
  const font = `600 ${size}px ${FONT}`
  measuring ??= document.createElement('canvas').getContext('2d')
  if (measuring) measuring.font = font
  const layout = layOutLabel(
    text,
    { size, pad, maxW, hasPicture: pic !== null, badge: badge && badge.width / badge.height },
    (part) => measuring?.measureText(part).width ?? 0,
  )
  const { width, height } = layout
  const draw = (pen: CanvasRenderingContext2D) => {
    pen.fillStyle = bg
    pen.beginPath()
    pen.roundRect(0, 0, width, height, pic ? height / 2 : Math.min(height / 2, 24))
    pen.fill()
    if (pic) drawFace(pen, pic, layout.picture, height)
    pen.font = font
    pen.fillStyle = fg
    pen.textBaseline = 'middle'
    layout.lines.forEach((line, at) => {
      pen.fillText(line, layout.text, 0.8 * pad + (at + 0.5) * size * LINE_HEIGHT)
    })
    if (badge && layout.badge) pen.drawImage(badge, layout.badge.x, 4, layout.badge.w, layout.badge.h)
  }
  return pictureSprite(width, height, UNITS_A_PIXEL * width, draw)
}

/** Draws the face so that it fills a circle, like a photograph in a round frame. */
function drawFace(pen: CanvasRenderingContext2D, pic: HTMLImageElement, across: number, height: number): void {
  const { naturalWidth: w, naturalHeight: h } = pic
  if (!w || !h) return
  const scale = across / Math.min(w, h)
  const x = 5 + across / 2
  const y = height / 2
  pen.save()
  pen.beginPath()
  pen.arc(x, y, across / 2, 0, 2 * Math.PI)
  pen.clip()
  pen.drawImage(pic, x - (w * scale) / 2, y - (h * scale) / 2, w * scale, h * scale)
  pen.restore()
}

/** A health bar, which is green for a healthy person and red for one who is nearly knocked out. */
export const healthBarSprite = (hp: number): PictureSprite =>
  pictureSprite(128, 16, 0.62, (pen) => {
    const part = Math.min(1, Math.max(0, hp / 100))
    pen.fillStyle = 'rgb(16 12 24 / 85%)'
    pen.beginPath()
    pen.roundRect(0, 0, 128, 16, 8)
    pen.fill()
    pen.fillStyle = `hsl(${Math.round(120 * part)} 75% 52%)`
    pen.beginPath()
    pen.roundRect(2, 2, Math.max(4, 124 * part), 12, 6)
    pen.fill()
  })

/** `width` and `height` are the picture's size in pixels. `wide` is the sprite's width in the scene. */
export function pictureSprite(
  width: number,
  height: number,
  wide: number,
  draw: (pen: CanvasRenderingContext2D) => void,
): PictureSprite {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const pen = canvas.getContext('2d')
  if (pen) draw(pen)
  const map = new CanvasTexture(canvas)
  map.colorSpace = SRGBColorSpace
  const sprite = new Sprite(new SpriteMaterial({ map, transparent: true, depthWrite: false }))
  sprite.renderOrder = ORDER
  const high = (wide * height) / width
  sprite.scale.set(wide, high, 1)
  return Object.assign(sprite, { wide, high })
}

/** Removes a sprite from the scene, and frees it together with its picture. Nothing else may use this picture. */
export function disposeSprite(sprite: Sprite | null | undefined): void {
  if (!sprite) return
  sprite.material.map?.dispose()
  sprite.material.dispose()
  sprite.removeFromParent()
}
