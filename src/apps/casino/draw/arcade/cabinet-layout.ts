// Where the parts of an arcade machine's cabinet go, depending on how much room there is.
import type { Box } from '../base/pen.ts'
import type { PlayArea } from '../games/view.ts'
import { atlasFrameBox } from '../people/hands.ts'

type Part = 'play' | 'sign' | 'table' | 'reads' | 'msg' | 'coin' | 'slot' | 'coinHit' | 'chute'
export type CabinetFrame = Readonly<Record<Part, Box>> & {
  /**
   * "low" is for small phones. It has no sign, and the coin slot is next to the field. During a game, the readouts
   * replace the plate with the prizes.
   */
  readonly shape: 'wide' | 'tall' | 'low'
}

export const box = (x: number, y: number, w: number, h: number): Box => ({ x, y, w, h })
/** A lower view than this has no room for a sign above the field and a slot below it. */
const LOW = 250

export function cabinetLayout({ w, top, bottom }: PlayArea): CabinetFrame {
  const high = bottom - top
  const { cap } = atlasFrameBox('coin-plate')
  const slotOf = ({ x, y }: Box) => box(x + cap.x, y + cap.y, cap.w, cap.h)
  if (w >= 250 && high < w) {
    const c = Math.min(80, Math.max(54, Math.floor((w - 190) / 2)))
    const u = w - c + 2
    const coin = box(u + 6, top + 78, 16, 33)
    return {
      shape: 'wide',
      play: box(c + 2, top + 2, w - 2 * c - 4, high - 4),
      sign: box(3, top + 4, c - 5, 28),
      table: box(3, top + 38, c - 5, high - 42),
      reads: box(u, top + 4, c - 5, 66),
      msg: box(u, bottom - 38, c - 5, 34),
      coin,
      slot: slotOf(coin),
      coinHit: box(u + 1, top + 74, 26, 41),
      chute: box(u + c - 27, top + 82, 15, 6),
    }
  }
  if (high < LOW) {
    const reads = box(4, top + 3, w - 8, 23)
    const coin = box(7, top + 44, 16, 33)
    return {
      shape: 'low',
      play: box(32, top + 39, w - 36, high - 42),
      sign: box(0, top, 0, 0),
      table: reads,
      reads,
      msg: box(4, top + 28, w - 8, 9),
      coin,
      slot: slotOf(coin),
      coinHit: box(1, top + 38, 30, 45),
      chute: box(8, top + 94, 15, 6),
    }
  }
  const a = bottom - 42
  const coin = box(8, a + 5, 16, 33)
  return {
    shape: 'tall',
    play: box(4, top + 54, w - 8, a - 3 - (top + 54)),
    sign: box(3, top + 2, w - 6, 20),
    table: box(62, a + 4, w - 98, 36),
    reads: box(4, top + 24, w - 8, 19),
    msg: box(4, top + 44, w - 8, 9),
    coin,
    slot: slotOf(coin),
    coinHit: box(2, a + 1, 28, 41),
    chute: box(40, a + 5, 15, 6),
  }
}
