// The colours on offer. Any other one can be chosen, too.
import { BLANK, type Colour } from '../canvas/cells.ts'

/** Two rows of 14. */
export const CLASSIC: readonly Colour[] = [
  ...[0x000000, 0x808080, 0x800000, 0x808000, 0x008000, 0x008080, 0x000080, 0x800080, 0x808040, 0x004040],
  ...[0x0080ff, 0x004080, 0x8000ff, 0x804000],
  ...[0xffffff, 0xc0c0c0, 0xff0000, 0xffff00, 0x00ff00, 0x00ffff, 0x0000ff, 0xff00ff, 0xffff80, 0x00ff80],
  ...[0x80ffff, 0x8080ff, 0xff0080, 0xff8040],
]

export const HOUSE: readonly (readonly [Colour, name: string])[] = [
  [0xa984e8, 'Quenrix purple'],
  [0xd57016, 'Vyk'],
  [0xf5e5d8, 'Vyk cream'],
  [BLANK, 'The canvas'],
]

const OFFERED = new Set([...CLASSIC, ...HOUSE.map(([colour]) => colour)])
const RECENT_MOST = 8

/** Adds a colour to the recent ones, newest first. Colours on offer are left out, since the palette always has them. */
export const withRecent = (recent: readonly Colour[], colour: Colour): readonly Colour[] =>
  OFFERED.has(colour) ? recent : [colour, ...recent.filter((one) => one !== colour)].slice(0, RECENT_MOST)
