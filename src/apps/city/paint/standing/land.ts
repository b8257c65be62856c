// What stands on open land: cliffs, rocks, trees, power lines.
import { makeCanvas, penOf, shadeFootprint } from '../../map/sprites/canvas.ts'
import { cellHash, hexRgb, rgbCss, shadeRgb } from '../../map/sprites/colours.ts'
import { grain } from '../flat/ground.ts'
import { TREE_KINDS } from '../palettes.ts'
import { lotSize, penOnLot } from '../pen/canvas-pen.ts'
import { bar, disc, oval, shape, stroke } from '../pen/shapes.ts'

/** A canvas for one tile with room above it, and a function that returns the pixel of a place on the tile. */
function onTile(lift: number) {
  const canvas = makeCanvas(...lotSize(1, 1, lift))
  const pen = penOf(canvas)
  const lot = penOnLot(pen, 1, lift)
  return { canvas, pen, spot: (u: number, v: number) => [lot.X(u, v), lot.Y(u, v)] as const }
}

const CLIFF_DROP = 18
const CLIFF_TOP = hexRgb('#8a8070')
const CLIFF_SPOT = hexRgb('#a39a88')
const CLIFF_FACE = hexRgb('#6b6152')
const CLIFF_LAYER = hexRgb('#4f473c')

/** A tile that lies above the ground, with broken rock under its two front edges. */
export function cliff(seed: number): HTMLCanvasElement {
  const top = shadeFootprint(1, 1, 0, (_u, _v, px, py) => {
    const at = grain(px, py, seed)
    return at < 12 ? shadeRgb(CLIFF_TOP, 0.86) : at > 92 ? CLIFF_SPOT : CLIFF_TOP
  })
  const canvas = makeCanvas(top.width, top.height + CLIFF_DROP)
  const pen = penOf(canvas)
  const middle = top.width / 2
  for (let x = 0; x < top.width; x++) {
    const edge = top.height - Math.ceil(Math.abs(x + 0.5 - middle) / 2)
    const isLeft = x < middle
    bar(pen, x, edge, 1, CLIFF_DROP, rgbCss(isLeft ? CLIFF_FACE : shadeRgb(CLIFF_FACE, 0.78)))
    for (const row of [4, 9, 14])
      bar(pen, x, edge + row, 1, 1, rgbCss(isLeft ? CLIFF_LAYER : shadeRgb(CLIFF_LAYER, 0.8)))
  }
  pen.drawImage(top, 0, 0)
  return canvas
}

export function rocks(seed: number): HTMLCanvasElement {
  const { canvas, pen, spot } = onTile(16)
  for (let k = 0; k < 2 + (seed % 2); k++) {
    const q = cellHash(k, seed, 5)
    const [x, y] = spot(0.3 + (q % 40) / 100, 0.3 + ((q >>> 8) % 40) / 100)
    const size = 5 + ((q >>> 16) % 5)
    oval(pen, x, y - size / 2, 1.2 * size, size, '#6c6e72')
    oval(pen, x - 0.3 * size, y - 1.3 * size, 0.7 * size, 0.55 * size, '#9a9ca0')
    oval(pen, x + 2, y + 1, 1.1 * size, 0.35 * size, 'rgba(0,0,0,.18)')
  }
  return canvas
}

export function tree(kind: string, seed: number): HTMLCanvasElement {
  const look = (Object.hasOwn(TREE_KINDS, kind) && TREE_KINDS[kind as keyof typeof TREE_KINDS]) || TREE_KINDS.broad
  const high = look.tall + (seed % 7)
  const { canvas, pen, spot } = onTile(high + 6)
  const [middle, y] = spot(0.5, 0.5)
  const x = middle + ((seed >>> 4) % 5) - 2
  oval(pen, x + 3, y, 12, 5, 'rgba(0,0,0,.2)')
  CROWNS[look.shape](pen, x, y, high, look, kind === 'snowpine')
  return canvas
}

type Pen = CanvasRenderingContext2D
type TreeLook = (typeof TREE_KINDS)['broad']

const trunk = (pen: Pen, x: number, y: number, high: number, { trunk: colour }: TreeLook) =>
  bar(pen, x - 1.5, y - 0.45 * high, 3, 0.45 * high, colour)

const CROWNS: Readonly<
  Record<TreeLook['shape'], (pen: Pen, x: number, y: number, high: number, look: TreeLook, snow: boolean) => void>
> = {
  bush(pen, x, y, _high, { leaf, light }) {
    for (const [dx, dy] of [
      [-4, -4],
      [3, -5],
      [0, -8],
    ] as const)
      disc(pen, x + dx, y + dy, 5, leaf)
    disc(pen, x - 2, y - 10, 2.5, light)
  },
  cone(pen, x, y, high, look, snow) {
    trunk(pen, x, y, high, look)
    for (const k of [0, 1, 2]) {
      const half = 11 - 3 * k
      const foot = y - high * (0.22 + 0.24 * k)
      const tall = 0.42 * high
      shape(pen, look.leaf, [
        [x - half, foot],
        [x + half, foot],
        [x, foot - tall],
      ])
      shape(pen, look.dark, [
        [x, foot - tall],
        [x + half, foot],
        [x + 1, foot],
      ])
      if (snow) {
        const cap = [
          [x - half / 2, foot - tall / 2],
          [x, foot - tall],
          [x + 0.3 * half, foot - 0.62 * tall],
        ] as const
        shape(pen, look.light, cap)
      }
    }
  },
  palm(pen, x, y, high, { trunk: wood, leaf }) {
    bar(pen, x - 1.25, y - high, 2.5, high, wood)
    const top = y - high
    for (const turn of [-2.6, -2, -1.2, -0.5, 0.2])
      stroke(pen, leaf, 3, () => {
        pen.moveTo(x, top)
        const cos = Math.cos(turn)
        const sin = Math.sin(turn)
        pen.quadraticCurveTo(x + 9 * cos, top - 6 + 4 * sin, x + 14 * cos, top + 4)
      })
  },
  round(pen, x, y, high, look) {
    trunk(pen, x, y, high, look)
    const crown = y - 0.62 * high
    const r = 0.36 * high
    disc(pen, x + 2, crown + 2, r, look.dark)
    disc(pen, x - 1, crown, r, look.leaf)
    disc(pen, x + 0.5 * r, crown + 0.25 * r, 0.7 * r, look.leaf)
    disc(pen, x - 0.35 * r, crown - 0.35 * r, 0.4 * r, look.light)
  },
}

const POLE_AT = 0.14
/** Wires go half a tile towards each side in the mask. If the next tile has a pole, it draws the rest. */
const WIRE_WAYS = [
  [0, -0.5],
  [0.5, 0],
  [0, 0.5],
  [-0.5, 0],
] as const

export function wire(kind: string, mask: number): HTMLCanvasElement {
  const isSteel = kind === 'steel'
  const high = isSteel ? 30 : 22
  const { canvas, pen, spot } = onTile(high + 6)
  const [x, y] = spot(POLE_AT, POLE_AT)
  const top = y - high
  for (const [side, [du, dv]] of WIRE_WAYS.entries()) {
    if (!(mask & (1 << side))) continue
    const [endX, ground] = spot(POLE_AT + du, POLE_AT + dv)
    for (const drop of isSteel ? [0, 5] : [0]) {
      const from = top + drop
      const to = ground - high + 3 + drop
      stroke(pen, 'rgba(26,24,22,.85)', 1, () => {
        pen.moveTo(x, from)
        pen.quadraticCurveTo((x + endX) / 2, (from + to) / 2 + 1, endX, to)
      })
    }
  }
  if (!isSteel) {
    bar(pen, x - 1, top - 1, 2, high + 1, '#6b4a2a')
    bar(pen, x - 5, top, 10, 2, '#5a3d22')
    return canvas
  }
  for (const [from, to, low, head] of [
    [-4, -1, 0, high + 2],
    [4, 1, 0, high + 2],
    [-3, 3, 8, 14],
    [3, -3, 8, 14],
  ] as const)
    stroke(pen, '#8f969e', 1.2, () => {
      pen.moveTo(x + from, y - low)
      pen.lineTo(x + to, y - head)
    })
  bar(pen, x - 6, top, 12, 2, '#7d848c')
  bar(pen, x - 5, top + 5, 10, 1.5, '#7d848c')
  return canvas
}
