// Lays out the traits on a card: as many rows as there is room for, and a badge that counts the other traits.
import type { Attribute } from '#common/types/wallet.ts'

const LEFT = 24
const RIGHT = 476
const WIDEST = RIGHT - LEFT
const GAP = 5
const ROW = 33
const BADGE_EDGES = 18
export const CHIP_HEIGHT = 28

interface Chip {
  x: number
  y: number
  width: number
  trait: Attribute
}

export interface ChipRows {
  chips: readonly Chip[]
  /** The badge after the last trait, such as "+4"; null if there is room for all. */
  badge: { x: number; y: number; width: number; text: string } | null
}

interface Widths {
  /** The width of a trait's text. The name and the value are on two lines, and the wider one counts. */
  trait: (trait: Attribute) => number
  badge: (text: string) => number
}

export function layChips(traits: readonly Attribute[], hasCaption: boolean, widths: Widths, widest = WIDEST): ChipRows {
  const top = hasCaption ? 580 : 562
  const rows = Math.max(1, Math.floor((666 - top - 4) / ROW))
  const lastTop = top + (rows - 1) * ROW
  const chips: Chip[] = []
  let x = LEFT
  let y = top
  for (const trait of traits) {
    const width = Math.min(widest, widths.trait(trait) + 26)
    if (x + width > RIGHT) [x, y] = [LEFT, y + ROW]
    if (y > lastTop) break
    chips.push({ x, y, width, trait })
    x += width + GAP
  }
  const badge = makeRoom(chips, traits.length, widths.badge)
  if (chips.length || !traits.length || widest < WIDEST) return { chips, badge }
  // Traits as wide as the card have left no room for the badge, so make them narrower.
  return layChips(traits, hasCaption, widths, WIDEST - GAP - BADGE_EDGES - widths.badge(`+${traits.length}`))
}

/** Takes chips off the end until the badge has room. */
function makeRoom(chips: Chip[], all: number, widthOf: Widths['badge']): ChipRows['badge'] {
  if (chips.length === all) return null
  for (let last = chips.at(-1); last; last = chips.at(-1)) {
    const text = `+${all - chips.length}`
    const badge = { x: last.x + last.width + GAP, y: last.y, width: widthOf(text) + BADGE_EDGES, text }
    if (badge.x + badge.width <= RIGHT) return badge
    chips.pop()
  }
  return null
}
