// All pictures of the first-person games by name. Names of the view from above begin with "top-": some are on two
// sheets.
import { FIGURES } from './above/figures.ts'
import { THINGS } from './above/things.ts'
import { WALLS } from './above/walls.ts'
import { PICTURES as BAR } from './bar.ts'
import type { Drawings } from './drawing.ts'
import { PICTURES as DUNGEON } from './dungeon.ts'
import { PICTURES as EFFECTS } from './effects.ts'
import { PICTURES as FACES } from './men/face.ts'
import { PICTURES as FOES } from './men/foe.ts'
import { PICTURES as NATURE } from './nature/biomes.ts'
import { PICTURES as PICKUPS } from './pickups.ts'
import { PICTURES as BLADES } from './weapons/blades.ts'
import { PICTURES as GUNS } from './weapons/gun-frames.ts'
import { PICTURES as THROWN } from './weapons/thrown.ts'

const ABOVE: Drawings = { ...FIGURES, ...WALLS, ...THINGS }

export const PICTURES: Drawings = {
  ...GUNS,
  ...BLADES,
  ...THROWN,
  ...PICKUPS,
  ...DUNGEON,
  ...NATURE,
  ...EFFECTS,
  ...FACES,
  ...BAR,
  ...FOES,
  ...Object.fromEntries(Object.entries(ABOVE).map(([name, drawing]) => [`top-${name}`, drawing])),
}
