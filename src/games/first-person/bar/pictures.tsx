// Shows pieces of the picture sheets on a page, at any size.
import type { CSSProperties, ReactNode } from 'react'
import { SPRITE_RECTS, SPRITE_SHEET_SIZE, SPRITE_SHEET_URL } from '../../pixels/atlas.ts'
import type { SpriteRect } from '../../pixels/sheet.ts'
import { HUD_RECTS, HUD_SHEET_SIZE, HUD_SHEET_URL, PANEL_WINDOWS } from '../../pixels/sheets.ts'
import './status-bar.css'

interface Size {
  readonly w: number
  readonly h: number
}

/** The whole sheet as a background, scaled so that the rectangle fills the block. */
const backgroundOf = (url: string, sheet: Size, { x, y, w, h }: SpriteRect, size: Size): CSSProperties => ({
  width: size.w,
  height: size.h,
  backgroundImage: `url(${url})`,
  backgroundSize: `${(sheet.w * size.w) / w}px ${(sheet.h * size.h) / h}px`,
  backgroundPosition: `${(-x * size.w) / w}px ${(-y * size.h) / h}px`,
})

/**
 * A piece of the status bar's sheet. `part` is the part of its width to show, and `width` is how wide to draw that
 * part.
 */
export function HudPiece({
  name,
  scale,
  part,
  width,
  children,
}: {
  name: string
  scale: number
  part?: readonly [from: number, to: number]
  width?: number
  children?: ReactNode
}) {
  const rect = HUD_RECTS[name]
  if (!rect) return null
  const [from, to] = part ?? [0, rect.w]
  const shown = { ...rect, x: rect.x + from, w: to - from }
  const size = { w: width ?? shown.w * scale, h: rect.h * scale }
  return (
    <span className="hud-piece" style={backgroundOf(HUD_SHEET_URL, HUD_SHEET_SIZE, shown, size)}>
      {children}
    </span>
  )
}

/** A picture of the sprites sheet, fitted into a square. */
export function AtlasSprite({ name, box, sharp = false }: { name: string; box: number; sharp?: boolean }) {
  const rect = SPRITE_RECTS[name]
  if (!rect) return null
  const scale = box / Math.max(rect.w, rect.h)
  const size = { w: rect.w * scale, h: rect.h * scale }
  const style = backgroundOf(SPRITE_SHEET_URL, SPRITE_SHEET_SIZE, rect, size)
  return <span className="hud-piece" style={{ ...style, imageRendering: sharp ? 'pixelated' : 'auto' }} />
}

type Panel = keyof typeof PANEL_WINDOWS
type Box = readonly [x0: number, y0: number, x1: number, y1: number]

/** One of the boxes that are painted on a panel: number `at`, or the widest one. `children` get the box's size. */
export function PanelWindow({
  panel,
  at,
  scale,
  corner = false,
  children,
}: {
  panel: Panel
  at?: number
  scale: number
  /** Puts the second child into the lower right corner, over the first. */
  corner?: boolean
  children: (size: Size) => ReactNode
}) {
  const boxes: readonly Box[] = PANEL_WINDOWS[panel]
  const widest = boxes.reduce((best, box) => (box[2] - box[0] > best[2] - best[0] ? box : best))
  const [x0, y0, x1, y1] = (at === undefined ? null : boxes[at]) ?? widest
  const size = { w: (x1 - x0) * scale, h: (y1 - y0) * scale }
  return (
    <span
      className={corner ? 'hud-window has-corner' : 'hud-window'}
      style={{ left: x0 * scale, top: y0 * scale, width: size.w, height: size.h }}
    >
      {children(size)}
    </span>
  )
}

const DIGIT_OVERLAP = 7

/** Shows a number in the painted digits, as large as fits. `text` can also have "%" and "/". */
export function HudNumber({ text, height, width }: { text: string; height: number; width: number }) {
  const names = [...text].map((sign) => `digit-${{ '%': 'pct', '/': 'slash' }[sign] ?? sign}`)
  const digits = names.flatMap((name) => (HUD_RECTS[name] ? [{ name, ...HUD_RECTS[name] }] : []))
  if (digits.length === 0) return null
  const full = digits.reduce((sum, { w }) => sum + w - DIGIT_OVERLAP, DIGIT_OVERLAP)
  const scale = Math.min(height / Math.max(...digits.map(({ h }) => h)), width / full)
  return (
    <span
      className="hud-number"
      aria-hidden="true"
      style={{ '--overlap': `${-DIGIT_OVERLAP * scale}px` } as CSSProperties}
    >
      {digits.map(({ name }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the digits have no other name than their place.
        <HudPiece key={at} name={name} scale={scale} />
      ))}
    </span>
  )
}
