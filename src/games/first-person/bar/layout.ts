// How high the status bar is, and which of its pieces fit next to each other. The pieces are measured in pixels of
// their picture sheet.
import { HUD_RECTS } from '../../pixels/sheets.ts'

/** The bar's height in the page's pixels, for a view of this size. */
export const hudBarHeight = (width: number, height: number): number =>
  Math.round(Math.max(44, Math.min(84, 0.12 * height, 0.14 * width)))

const FACES = Object.entries(HUD_RECTS).flatMap(([name, rect]) => (name.startsWith('face-') ? [rect] : []))
/** Room for the widest face and for the tallest one. */
export const FACE_SLOT = { w: Math.max(...FACES.map(({ w }) => w)), h: Math.max(...FACES.map(({ h }) => h)) }

export const PLATE_WIDTH = 330
export const PIECE_GAP = 8

const widthOf = (name: string): number => HUD_RECTS[name]?.w ?? 0

const WIDTHS = {
  health: widthOf('panel-health'),
  'spacer-1': widthOf('panel-spacer-1'),
  face: FACE_SLOT.w,
  weapon: widthOf('panel-weapon'),
  plate: PLATE_WIDTH,
  quad: widthOf('panel-quad'),
  armor: widthOf('frame-empty-1'),
  boost: widthOf('frame-empty-1'),
  'spacer-2': widthOf('panel-spacer-2'),
  ammo: widthOf('panel-ammo'),
}
export type PieceId = keyof typeof WIDTHS

/**
 * The rows of pieces to choose from, the longest first. The first row that fits at full size is used. If none fits,
 * `barLayout` makes a row for narrow screens.
 */
const ORDERS: readonly (readonly PieceId[])[] = [
  ['health', 'spacer-1', 'face', 'weapon', 'plate', 'quad', 'spacer-2', 'ammo'],
  ['health', 'face', 'weapon', 'plate', 'quad', 'ammo'],
  ['health', 'face', 'weapon', 'quad', 'ammo'],
]

const widthOfOrder = (order: readonly PieceId[]): number =>
  order.reduce((sum, piece) => sum + WIDTHS[piece] + PIECE_GAP, -PIECE_GAP)

interface BarLayout {
  readonly pieces: readonly PieceId[]
  /** How many pixels of the page one pixel of the sheet takes. */
  readonly scale: number
}

/** Chooses the pieces for a width. On a narrow screen, armour and boosts get a panel only while the player has any. */
export function barLayout(width: number, size: number, has: { armor: boolean; boost: boolean }): BarLayout {
  const room = Math.max(120, width - 0.25 * size)
  const full = (0.9 * size) / FACE_SLOT.h
  const short: PieceId[] = ['health', 'face', 'weapon']
  if (has.armor) short.push('armor')
  if (has.boost) short.push('boost')
  short.push('ammo')
  const pieces = ORDERS.find((order) => widthOfOrder(order) * full <= room) ?? short
  return { pieces, scale: Math.min(full, room / widthOfOrder(pieces)) }
}
