// What a win looks like: its chips leap from the table and fly to the player's own chips in the strip above.
import type { Pen } from '../base/pen.ts'
import { chipsForAmount, drawChipStack } from '../felt/chips.ts'
import type { PlayArea } from '../games/view.ts'

/** How long a chip flies from the table to the strip above, and how soon the next one follows. */
const FLIGHT_MS = 760
const NEXT_MS = 45
const MOST_CHIPS = 24

/** More chips for more dollars: one for $1, eight for $20, twenty for $1,500. */
const countFor = (dollars: number) => Math.min(MOST_CHIPS, Math.max(1, Math.round(1.9 * Math.log2(dollars))))

export const winningsLast = (dollars: number): number => FLIGHT_MS + NEXT_MS * countFor(dollars)

/** `toX`: where the player's chips stand in the strip. */
export function drawWinnings(ctx: Pen, { w, top, bottom }: PlayArea, dollars: number, age: number, toX: number): void {
  const [value = 1] = chipsForAmount(dollars, 1)
  const fromY = top + 0.55 * (bottom - top)
  const high = 0.5 * (bottom - top)
  for (let k = 0; k < countFor(dollars); k++) {
    const t = (age - NEXT_MS * k) / FLIGHT_MS
    if (t <= 0 || t >= 1) continue
    const fromX = w / 2 + ((37 * k) % 50) - 25
    const overX = fromX + ((53 * k) % 90) - 45
    const a = (1 - t) ** 2
    const b = 2 * t * (1 - t)
    const c = t * t
    const y = a * fromY + b * (fromY - high - ((29 * k) % 30)) + c * (top - 12)
    drawChipStack(ctx, [value], a * fromX + b * overX + c * toX, y, false)
  }
}
