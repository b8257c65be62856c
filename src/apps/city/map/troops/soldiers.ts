// Foot soldiers, in the trousers and headgear of their era, with the weapon of their kind.
import type { ByEra } from '../../sim/rules/calendar.ts'
import type { TroopKind } from '../../sim/rules/troops.ts'
import type { FigureLook } from './figure.ts'
import { FLASH_WHITE, FLASH_YELLOW, GUN, LIGHT_SMOKE, SHADOW, TEAM_COLOURS } from './figure-colors.ts'
import type { FigureGrid } from './figure-grid.ts'

/**
 * Also paints the peak of the kepi in side view.
 */
const BOOTS = '#1d1916'
const STEEL = '#e6ebee'
const DYNAMITE = '#f2452f'
const FUSE = '#f4e5b6'
const TROUSERS: ByEra<string> = ['#2b2d3a', '#4a4531', '#34402d', '#5b4f3d']
const SKINS = ['#f1c49d', '#dda47a', '#b97b51', '#7d5034'] as const
const HAIRS = ['#2b1e17', '#4d301f'] as const

type Hat = 'slouch' | 'kepi' | 'brodie' | 'm1' | 'modern'
/**
 * Indexed by era. Defenders of era 0 don't get theirs from here: `headgear` gives them the kepi.
 */
const HATS: ByEra<readonly [Hat, string]> = [
  ['slouch', '#7b5532'],
  ['brodie', '#a09858'],
  ['m1', '#36452a'],
  ['modern', '#c9ab73'],
]
const KEPI = ['kepi', '#2f4f88'] as const

type View = 'side' | 'front' | 'back'
/** Columns and rows, from and to. */
type Box = readonly [x0: number, x1: number, y0: number, y1: number]
/**
 * The colour comes first, so that a loop can split off the four numbers and spread them into
 * `grid.box`.
 */
type Painted = readonly [color: string, ...Box]

const ROUND: readonly Box[] = [
  [-1, 0, -10, -10],
  [-2, 1, -9, -9],
]
/**
 * One cell on either side of the head, which fills columns -1 and 0, so the face between them
 * stays visible.
 */
const CHEEKS: readonly Box[] = [
  [-2, -2, -8, -8],
  [1, 1, -8, -8],
]
/**
 * Covers the upper row of the head. Used for back views only, because from the front it would hide
 * half the face.
 */
const NECK: Box = [-1, 0, -8, -8]
/**
 * The figure faces right, so the extra cells at columns -2 and -1 cover the back of the head,
 * including the hair cell that `paintBody` puts there first.
 */
const SIDE_HELMET: readonly Box[] = [...ROUND, [-2, -1, -8, -8]]
const FLAT: readonly Box[] = [[-2, 1, -10, -10], [-2, 1, -9, -9], ...CHEEKS]
const hat = (side: readonly Box[], front: readonly Box[], back = front) => ({ side, front, back })

const HAT_CELLS: Readonly<Record<Hat, Readonly<Record<View, readonly Box[]>>>> = {
  slouch: hat(
    [
      [-1, 0, -10, -10],
      [-2, 2, -9, -9],
    ],
    [
      [-1, 0, -10, -10],
      [-3, 2, -9, -9],
    ],
  ),
  kepi: hat([[-1, 0, -10, -9]], [[-1, 0, -10, -9]]),
  brodie: hat(
    [
      [-1, 0, -10, -10],
      [-3, 2, -9, -9],
    ],
    [
      [-2, 1, -10, -10],
      [-3, 2, -9, -9],
    ],
  ),
  m1: hat(SIDE_HELMET, [...ROUND, ...CHEEKS], [...ROUND, ...CHEEKS, NECK]),
  modern: hat(SIDE_HELMET, FLAT, [...FLAT, NECK]),
}

/**
 * The side view faces right. A weapon carried at column -3 in front view is at column 2 from
 * behind, because column c mirrors to -1 - c.
 */
type Held = Readonly<Record<View, readonly Painted[]>>
/** The weapon when it is carried, and in the three steps of an attack. */
type Weapon = readonly [carried: Held, ...attack: [Held, Held, Held]]

const RIFLE: Held = {
  side: [
    [GUN, 1, 4, -5, -5],
    [STEEL, 5, 6, -5, -5],
  ],
  front: [
    [GUN, -3, -3, -10, -4],
    [STEEL, -3, -3, -12, -11],
  ],
  back: [
    [GUN, 2, 2, -10, -4],
    [STEEL, 2, 2, -12, -11],
  ],
}
/**
 * Level from the side. From the front the barrel runs down the screen towards the viewer, and from
 * behind it runs up past the head.
 */
const AIMED: Held = {
  side: [[GUN, 1, 7, -6, -6]],
  front: [[GUN, -2, -2, -6, 0]],
  back: [[GUN, 1, 1, -14, -7]],
}

/**
 * Entry 0 is the carried weapon and entry 1 + frame is a step of the attack. Militia draw back,
 * thrust and carry again; archers aim, fire and recoil in smoke; a brute lifts the lit stick,
 * throws it and is left with empty hands. `lunge` adds to the militia's reach: from the side the
 * steel ends at column 5 - 1 = 4 in the first step and 7 + 1 = 8 in the second.
 */
const WEAPONS: Readonly<Record<TroopKind, Weapon>> = {
  militia: [
    RIFLE,
    {
      side: [
        [GUN, 0, 3, -5, -5],
        [STEEL, 4, 5, -5, -5],
      ],
      front: [
        [GUN, -2, -2, -6, -3],
        [STEEL, -2, -2, -2, -1],
      ],
      back: [
        [GUN, 1, 1, -10, -7],
        [STEEL, 1, 1, -12, -11],
      ],
    },
    {
      side: [
        [GUN, 2, 5, -5, -5],
        [STEEL, 6, 7, -5, -5],
      ],
      front: [
        [GUN, -2, -2, -4, -1],
        [STEEL, -2, -2, 0, 1],
      ],
      back: [
        [GUN, 1, 1, -12, -9],
        [STEEL, 1, 1, -14, -13],
      ],
    },
    RIFLE,
  ],
  archer: [
    { side: [[GUN, 1, 7, -5, -5]], front: [[GUN, -3, -3, -13, -4]], back: [[GUN, 2, 2, -13, -4]] },
    AIMED,
    {
      side: [...AIMED.side, [FLASH_WHITE, 8, 8, -6, -6], [FLASH_YELLOW, 9, 9, -6, -6]],
      front: [...AIMED.front, [FLASH_WHITE, -2, -2, 1, 1], [FLASH_YELLOW, -2, -2, 2, 2]],
      back: [...AIMED.back, [FLASH_WHITE, 1, 1, -15, -15], [FLASH_YELLOW, 1, 1, -16, -16]],
    },
    {
      side: [
        [GUN, 0, 6, -6, -6],
        [LIGHT_SMOKE, 8, 8, -7, -7],
      ],
      front: [
        [GUN, -2, -2, -7, -1],
        [LIGHT_SMOKE, -3, -3, 0, 0],
      ],
      back: [
        [GUN, 1, 1, -13, -6],
        [LIGHT_SMOKE, 2, 2, -15, -15],
      ],
    },
  ],
  brute: [
    {
      side: [
        [DYNAMITE, 1, 1, -9, -7],
        [FUSE, 1, 1, -10, -10],
      ],
      front: [
        [DYNAMITE, -3, -3, -9, -7],
        [FUSE, -3, -3, -10, -10],
      ],
      back: [
        [DYNAMITE, 2, 2, -9, -7],
        [FUSE, 2, 2, -10, -10],
      ],
    },
    {
      side: [
        [DYNAMITE, -2, -2, -12, -10],
        [FLASH_YELLOW, -2, -2, -13, -13],
      ],
      front: [
        [DYNAMITE, -3, -3, -12, -10],
        [FLASH_YELLOW, -3, -3, -13, -13],
      ],
      back: [
        [DYNAMITE, 2, 2, -12, -10],
        [FLASH_YELLOW, 2, 2, -13, -13],
      ],
    },
    {
      side: [
        [DYNAMITE, 3, 5, -9, -9],
        [FLASH_YELLOW, 6, 6, -9, -9],
      ],
      front: [
        [DYNAMITE, -1, 1, 2, 2],
        [FLASH_YELLOW, 2, 2, 2, 2],
      ],
      back: [
        [DYNAMITE, -1, 1, -14, -14],
        [FLASH_YELLOW, 2, 2, -14, -14],
      ],
    },
    { side: [], front: [], back: [] },
  ],
}

/**
 * Paints from the ground up, and later cells replace earlier ones. The shadow comes before any
 * shift, so it stays put while the soldier lunges or bobs. The shifts in `dx` and `dy` are not
 * undone at the end, so each figure needs a fresh grid.
 */
export function paintSoldier(grid: FigureGrid, look: FigureLook): void {
  const { pose, frame } = look
  if (pose === 'fall' && frame > 0) {
    paintFallen(grid, look)
    return
  }
  const view = viewOf(look)
  grid.box(-3, 2, -1, -1, SHADOW)
  grid.box(-2, 1, 0, 0, SHADOW)
  if (pose === 'attack' && look.kind === 'militia' && frame < 2) lunge(grid, view, frame === 0 ? -1 : 1)
  // How many rows the body sinks: 2 as the soldier starts to fall, 1 in every other frame of
  // idling or walking, 0 in an attack.
  const bob = pose === 'fall' ? 2 : pose === 'attack' ? 0 : frame & 1
  paintLegs(grid, look, view, bob)
  // Only after the legs, which allow for the bob themselves so that the feet stay on the ground.
  // It adds to `dy`, because a lunge may have set that already.
  grid.dy += bob
  paintBody(grid, look, view)
  // The weapon goes on last, over the body, and shares its shift. A falling soldier is painted
  // without one.
  if (pose !== 'fall')
    for (const [color, ...box] of WEAPONS[look.kind][pose === 'attack' ? 1 + frame : 0]?.[view] ?? [])
      grid.box(...box, color)
}

const viewOf = ({ facing }: FigureLook): View => (facing === 0 ? 'front' : facing === 2 ? 'back' : 'side')

/**
 * Forward is right from the side, down the screen for a soldier facing the viewer, and up for one
 * walking away.
 */
function lunge(grid: FigureGrid, view: View, forward: -1 | 1): void {
  if (view === 'side') grid.dx = forward
  else grid.dy = view === 'front' ? forward : -forward
}

function paintLegs(grid: FigureGrid, { era, pose, frame }: FigureLook, view: View, bob: number): void {
  // `end` is the boot's row. The top of the leg sinks with the body: with a bob of 1 the trousers
  // start at row -2, right below a tunic that now ends at -3. The boot then replaces the lowest
  // trouser cell.
  const leg = (x: number, end = -1) => {
    grid.box(x, x, -3 + bob, end, TROUSERS[era])
    grid.cell(x, end, BOOTS)
  }
  // Frames 1 and 3 are strides; in 0 and 2 the feet are together.
  const isStriding = pose === 'walk' && frame % 2 === 1
  if (view === 'side') {
    for (const x of isStriding ? [-2, 1] : [-1, 0]) leg(x)
    // The toe, which shows the way he faces when his legs are together.
    if (!isStriding) grid.cell(1, -1, BOOTS)
  } else {
    // From the front or back a stride shows as one foot lower and the other lifted. Frame 1 puts
    // the left column's boot at row 0 and the right one's at -2; frame 3 swaps them.
    leg(-1, isStriding ? (frame === 1 ? 0 : -2) : -1)
    leg(0, isStriding ? (frame === 1 ? -2 : 0) : -1)
  }
}

const headgear = ({ era, team }: FigureLook) => (era === 0 && team === 1 ? KEPI : HATS[era])
/**
 * The lowest two bits choose the skin and the next one the hair: 6 is binary 110, which gives skin
 * 2 and hair 1.
 */
const skinOf = ({ bits }: FigureLook) => SKINS[bits & 3] ?? SKINS[0]
const hairOf = ({ bits }: FigureLook) => HAIRS[(bits >> 2) & 1] ?? HAIRS[0]

/**
 * The order matters: the hat has to cover parts of the head and hair, and the peak comes after the
 * hat.
 */
function paintBody(grid: FigureGrid, look: FigureLook, view: View): void {
  const isSide = view === 'side'
  grid.box(isSide ? -1 : -2, isSide ? 0 : 1, -6, -4, TEAM_COLOURS[look.team])
  grid.box(-1, 0, -8, -7, view === 'back' ? hairOf(look) : skinOf(look))
  if (isSide) grid.cell(-1, -8, hairOf(look))
  const [kind, color] = headgear(look)
  for (const box of HAT_CELLS[kind][view]) grid.box(...box, color)
  if (kind === 'kepi' && isSide) grid.cell(1, -9, BOOTS)
}

/** Paints a soldier on his knees, then on the ground. */
function paintFallen(grid: FigureGrid, look: FigureLook): void {
  // Frame 1 is on his knees; the other frame that arrives here, 2, is flat on the ground.
  const { kind, era, team, frame } = look
  const isBack = look.facing === 2
  // A soldier seen from behind falls the other way, so column c becomes -1 - c. The ends swap too:
  // 0 to 4 becomes -5 to -1, since `grid.box` paints nothing if the first column is beyond the
  // last.
  const box = (x0: number, x1: number, y0: number, y1: number, color: string) =>
    isBack ? grid.box(-1 - x1, -1 - x0, y0, y1, color) : grid.box(x0, x1, y0, y1, color)
  // Only the colour is needed, because a fallen soldier's hat is a plain block.
  const [, hatColor] = headgear(look)
  if (frame === 1) {
    box(-3, 2, -1, -1, SHADOW)
    box(-2, 1, 0, 0, SHADOW)
    box(-1, 1, -2, -1, TROUSERS[era])
    box(2, 2, -1, -1, BOOTS)
    box(-2, 0, -5, -3, TEAM_COLOURS[team])
    box(-3, -2, -7, -6, skinOf(look))
    box(-3, -2, -8, -8, hatColor)
    if (kind === 'brute') box(3, 3, -1, -1, DYNAMITE)
    else box(0, 4, 0, 0, GUN)
    return
  }
  // The body lies with its boots at the right and its hat at the left, before any mirroring.
  box(-5, 4, 0, 0, SHADOW)
  box(4, 4, -2, -1, BOOTS)
  box(1, 3, -2, -1, TROUSERS[era])
  box(-2, 0, -3, -1, TEAM_COLOURS[team])
  box(-4, -3, -3, -2, isBack ? hairOf(look) : skinOf(look))
  box(-5, -5, -3, -2, hatColor)
  if (kind === 'brute') box(-7, -6, -1, -1, DYNAMITE)
  else box(-3, 2, -4, -4, GUN)
  // Continues the gun, which starts at column -3 in the same row.
  if (kind === 'militia') box(-5, -4, -4, -4, STEEL)
}
