// A view on felt: the padded table, the game's own picture on it, and the rack of chips in front of the player.
import type { Box, Pen } from '../draw/base/pen.ts'
import { type ChipRack, drawChipRack, layoutChipRack } from '../draw/felt/chips.ts'
import { drawFelt, type Felt } from '../draw/felt/shade.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { House, Spot } from '../game.ts'
import { chipsTakeable, type Limits, tableChipValues } from '../hand/chips.ts'

/**
 * The chip rack as places to press. A press on a chip takes one into the hand; a press on the wood empties the hand.
 */
export const rackSpots = ({ hand }: House, { box, slots }: ChipRack): readonly Spot[] => [
  ...slots.map(({ value, ...slot }): Spot => ({ ...slot, pose: 'cup', press: () => hand.takeChip(value) })),
  { ...box, press: () => hand.empty() },
]

/** How many chips of each value the player could take now. */
export const rackCounts = (house: House, limits: Limits): ReadonlyMap<number, number> =>
  chipsTakeable(tableChipValues(limits), house.available())

export const drawRack = (pen: Pen, house: House, rack: ChipRack, counts: ReadonlyMap<number, number>): void =>
  drawChipRack(pen, rack, counts, rack.slots.find((slot) => house.hand.isOver(slot))?.value)

/** The part of the view in which a game can paint. */
export interface FeltArea {
  readonly w: number
  readonly top: number
  readonly bottom: number
}

export interface FeltTable<Cell> {
  readonly cells: readonly Cell[]
  readonly rack: ChipRack
}

/**
 * Paints the table with the game's own picture on it, and the rack. Without felt, the game paints its own room, and
 * this adds only the rack. `draw` returns the places in the game's picture; this function returns where they are in the
 * whole view.
 */
export function drawFeltTable<Cell extends Box>(
  pen: Pen,
  house: House,
  { w, h, top, bottom }: PlayArea,
  felt: Felt | null,
  limits: Limits,
  draw: (pen: Pen, area: FeltArea) => readonly Cell[],
): FeltTable<Cell> {
  const area = felt ? drawFelt(pen, w, h, top, bottom, felt) : { x: 0, y: top, w }
  const counts = rackCounts(house, limits)
  const rack = layoutChipRack(w, bottom, [...counts.keys()])
  pen.save()
  pen.translate(area.x, 0)
  const cells = draw(pen, { w: area.w, top: area.y, bottom: rack.box.y - 3 })
  pen.restore()
  drawRack(pen, house, rack, counts)
  return { cells: cells.map((cell) => ({ ...cell, x: cell.x + area.x })), rack }
}
