// Paints the pictures that the city's picture sheets lack, and all pictures until the sheets have arrived. The same
// name always gives the same picture.
import { makeCanvas, penOf, shadeFootprint } from '../map/sprites/canvas.ts'
import { hexRgb, nameSeed, type Rgb, shadeRgb } from '../map/sprites/colours.ts'
import type { IsoSprite, PicturePoint } from '../map/sprites/sprite.ts'
import { clampEra } from '../sim/rules/calendar.ts'
import { civicDrawing, drawCivic } from './drawings/civic/civic.ts'
import { LotPaper } from './drawings/paper.ts'
import { drawSeatHall } from './drawings/seat.ts'
import { drawAwning, drawZoneBuilding, type ZoneLot, zoneBuildingLook, zoneLotOf } from './drawings/zone-buildings.ts'
import { bankTile, darkTile, grain, groundTile, landfillTile, waterTile, yard, zoneTile } from './flat/ground.ts'
import { roadTile } from './flat/road.ts'
import { lotSize, penOnLot } from './pen/canvas-pen.ts'
import { cliff, rocks, tree, wire } from './standing/land.ts'
import { buildingSite, rubble } from './standing/sites.ts'
import { car, walkers } from './standing/traffic.ts'

interface Painted {
  canvas: HTMLCanvasElement
  fw: number
  fh: number
  stacks?: readonly PicturePoint[]
}

/** The number in a part of a name; `otherwise` if there is none. */
const numberOf = (word: string | undefined, otherwise = 0): number => {
  const number = Number.parseInt(word ?? '', 10)
  return Number.isNaN(number) ? otherwise : number
}

type Words = readonly (string | undefined)[]

/** Painters for pictures of one tile, by the first word of the name. They get the words after it. */
const TILES: Readonly<Record<string, (words: Words, seed: number) => HTMLCanvasElement>> = {
  g: ([look = ''], seed) => groundTile(look, seed),
  zone: ([code]) => zoneTile(numberOf(code, 1) || 1),
  dark: () => darkTile(),
  water: ([frame]) => waterTile(numberOf(frame)),
  bank: ([mask]) => bankTile(numberOf(mask)),
  road: ([style = '', mask]) => roadTile(style, numberOf(mask)),
  landfill: ([stage], seed) => landfillTile(numberOf(stage), seed),
  cliff: (_words, seed) => cliff(seed),
  rock: (_words, seed) => rocks(seed),
  tree: ([kind = ''], seed) => tree(kind, seed),
  wire: ([kind = '', mask]) => wire(kind, numberOf(mask)),
}
/** Painters for cars and people, whose pictures stand on a point and cover no tile. */
const MOVING: typeof TILES = {
  car: ([era = '', way, look]) => car(numberOf(era.slice(1)), numberOf(way), numberOf(look)),
  people: ([era, look]) => walkers(numberOf(era), numberOf(look)),
}

function paintSprite(name: string, w: number, h: number): Painted {
  const [family = '', ...words] = name.split('-')
  const seed = nameSeed(name)
  if (Object.hasOwn(TILES, family)) return { canvas: TILES[family]?.(words, seed) ?? plainBlock(1, 1), fw: 1, fh: 1 }
  const moving = Object.hasOwn(MOVING, family) ? MOVING[family]?.(words, seed) : undefined
  if (moving) return { canvas: moving, fw: 0, fh: 0 }

  const [, what, across, down, stage] = /^(cons|rubble)-(\d+)x(\d+)(?:-(\d))?$/.exec(name) ?? []
  const fw = Number(across)
  const fh = Number(down)
  if (what === 'rubble' && !stage) return { canvas: rubble(fw, fh, seed), fw, fh }
  if (what === 'cons' && stage) return { canvas: buildingSite(fw, fh, Number(stage), seed), fw, fh }
  const zone = zoneLotOf(name)
  if (zone) return paintZoneBuilding(zone, seed)
  const seat = /^seat-e(\d)$/.exec(name)
  if (seat) return paintSeat(Number(seat[1]), w || 4, h || 4, seed)
  const civic = /^(?:l-([a-z]+)|c-([a-z]+)-e(\d))$/.exec(name)
  if (civic) return paintCivic(civic[1] ?? civic[2] ?? '', numberOf(civic[3], 1), w, h, seed)
  return { canvas: plainBlock(w, h), fw: w, fh: h }
}

function paintZoneBuilding(zone: ZoneLot, seed: number): Painted {
  const { w, h } = zone
  const look = zoneBuildingLook(zone)
  const lift = Math.max(look.tall + look.rise, look.stackH) + 8
  const canvas = yard(w, h, lift, look.yard, seed, 10, shadeRgb(look.yard, 0.9))
  const pen = penOnLot(penOf(canvas), h, lift)
  const stack = drawZoneBuilding(pen, zone, seed)
  drawAwning(pen, zone)
  return { canvas, fw: w, fh: h, stacks: stack ? [pen.point(stack, 1)] : [] }
}

const LAWN = hexRgb('#6c9a45')
const LAWN_SPOT = hexRgb('#5e8c3c')
const PATH = hexRgb('#cfc6b4')
const SEAT_LIFT = 96

function paintSeat(era: number, w: number, h: number, seed: number): Painted {
  const canvas = shadeFootprint(w, h, SEAT_LIFT, (u, v, px, py) => {
    if (Math.abs(u - w / 2) < 0.3 || Math.abs(v - h / 2) < 0.3) return PATH
    return grain(px, py, seed) < 10 ? LAWN_SPOT : LAWN
  })
  drawSeatHall(penOnLot(penOf(canvas), h, SEAT_LIFT), clampEra(era), w, h, seed)
  return { canvas, fw: w, fh: h }
}

function paintCivic(kind: string, era: number, w: number, h: number, seed: number): Painted {
  const drawing = civicDrawing(kind)
  if (!drawing) return { canvas: plainBlock(w, h), fw: w, fh: h }
  const { lift, trees = 0, smokes } = drawing
  const canvas = yard(w, h, lift, drawing.yard, seed, 9, shadeRgb(drawing.yard, 0.9))
  const pen = penOnLot(penOf(canvas), h, lift)
  const paper = new LotPaper(pen, w, h)
  drawCivic(kind, { pen, paper, w, h, era: clampEra(era), seed })
  paper.trees(trees)
  return { canvas, fw: w, fh: h, ...(smokes && { stacks: smokes({ w, h }).map((top) => pen.point(top)) }) }
}

const BLOCK: Rgb = [150, 140, 150]
const BLOCK_HIGH = 20
const BLOCK_LIFT = 24

/** The picture for a name that has no painter. */
function plainBlock(w: number, h: number): HTMLCanvasElement {
  const canvas = makeCanvas(...lotSize(w, h, BLOCK_LIFT))
  penOnLot(penOf(canvas), h, BLOCK_LIFT).box([0.1, w - 0.1], [0.1, h - 0.1], [0, BLOCK_HIGH], BLOCK)
  return canvas
}

const painted = new Map<string, IsoSprite>()

export function paintedSprite(name: string, w: number, h: number): IsoSprite {
  const key = `${name}|${w}x${h}`
  let sprite = painted.get(key)
  if (!sprite) {
    const { canvas, ...more } = paintSprite(name, w, h)
    sprite = { name, src: canvas, sx: 0, sy: 0, w: canvas.width, h: canvas.height, real: false, ...more }
    painted.set(key, sprite)
  }
  return sprite
}
