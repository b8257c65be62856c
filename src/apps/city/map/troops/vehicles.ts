// The heavy troops from the 1910s on: an armoured car, then two tanks.

import type { FigureLook } from './figure.ts'
import { FLASH_WHITE, FLASH_YELLOW, GUN, LIGHT_SMOKE, mixHex, SHADOW, TEAM_COLOURS } from './figure-colors.ts'
import type { FigureGrid } from './figure-grid.ts'

const FIRE = '#ff8a2a'
const DARK_SMOKE = 'rgba(160,158,152,0.7)'
const TRACKS = '#2a2622'
const LINKS = '#565049'
const WHEELS = '#1f1c1a'
const HUB = '#8a847a'
const GLASS = '#141b26'

const dark = (color: string, t: number) => mixHex(color, '#000000', t)

/** A vehicle's colours: the top (`deck`) and `side` of its body, the `top` and `wall` of its turret, and its gun. */
function paintOf({ team, pose }: FigureLook) {
  const isWreck = pose === 'fall'
  const deck = isWreck ? mixHex(TEAM_COLOURS[team], '#211b17', 0.78) : TEAM_COLOURS[team]
  const gun = mixHex(deck, isWreck ? '#15110e' : '#14110f', 0.78)
  return { deck, side: dark(deck, 0.45), top: dark(deck, 0.25), wall: dark(deck, 0.5), gun }
}

type Spot = readonly [x: number, y: number]

/** The flash of a shot, then its smoke. */
function paintMuzzle(grid: FigureGrid, { pose, frame }: FigureLook, [x, y]: Spot, [dx, dy]: Spot): void {
  if (pose !== 'attack') return
  if (frame === 1) {
    grid.box(x + dx - Math.abs(dy), x + dx + Math.abs(dy), y + dy - Math.abs(dx), y + dy + Math.abs(dx), FLASH_YELLOW)
    grid.cell(x, y, FLASH_WHITE)
  }
  const left = dx < 0 ? x - 1 : x
  const top = dy < 0 ? y - 1 : y
  if (frame === 2) grid.box(left, left + 1, top, top + 1, LIGHT_SMOKE)
}

/** Paints a top face, and the front face under it. */
function block(
  grid: FigureGrid,
  [x0, x1]: Spot,
  [top, middle, bottom]: readonly [number, number, number],
  colors: readonly [top: string, front: string],
): void {
  grid.box(x0, x1, top, middle, colors[0])
  grid.box(x0, x1, middle + 1, bottom, colors[1])
}

export function paintVehicle(grid: FigureGrid, look: FigureLook): void {
  const paint = look.era === 1 ? paintCar : look.facing === 3 ? paintTankFromSide : paintTank
  const [x, y] = paint(grid, look)
  if (look.pose === 'fall') paintFire(grid, look.frame, x, y)
}

/** Paints an armoured car. Returns where its wreck burns, as the functions for tanks do. */
function paintCar(grid: FigureGrid, look: FigureLook): Spot {
  const { deck, side, top, wall } = paintOf(look)
  const body = [deck, side] as const
  const turret = [top, wall] as const
  const walked = look.pose === 'walk' ? look.frame : 0
  const bounce = (up: boolean) => {
    grid.dy = up && walked % 2 ? -1 : 0
  }
  const wheels = (y0: number, y1: number, ...columns: number[]) => {
    bounce(false)
    for (const x of columns) grid.box(x, x, y0, y1, WHEELS)
    bounce(true)
  }
  if (look.facing === 3) {
    grid.box(-9, 8, 0, 0, SHADOW)
    bounce(true)
    block(grid, [-9, 0], [-12, -8, -2], body)
    block(grid, [1, 8], [-10, -6, -2], body)
    for (const x of [-7, -3]) grid.box(x, x + 1, -6, -6, GLASS)
    grid.box(1, 1, -9, -8, GLASS)
    bounce(false)
    for (const x of [-7, 3]) {
      grid.box(x, x + 2, -3, -1, WHEELS)
      // The hub goes around, so that the wheel seems to turn.
      const [hubX, hubY] = (
        [
          [0, 0],
          [2, 0],
          [2, 2],
          [0, 2],
        ] as const
      )[walked] ?? [0, 0]
      grid.cell(x + hubX, -3 + hubY, HUB)
    }
    bounce(true)
    block(grid, [-7, -3], [-13, -11, -9], turret)
    for (const x of [-7, -3]) grid.cell(x, -13, null)
    grid.box(-2, 1, -11, -11, GUN)
    paintMuzzle(grid, look, [2, -11], [1, 0])
    return [-5, -12]
  }
  grid.box(-5, 5, 0, 0, SHADOW)
  bounce(true)
  if (look.facing === 0) {
    block(grid, [-5, 5], [-17, -12, -7], body)
    grid.box(-3, 3, -10, -10, GLASS)
    block(grid, [-4, 4], [-9, -5, -2], body)
    grid.box(-3, 3, -4, -3, dark(side, 0.35))
    wheels(-10, -8, -6, 6)
    wheels(-4, -1, -5, 5)
    block(grid, [-2, 2], [-18, -16, -14], turret)
    for (const x of [-2, 2]) grid.cell(x, -18, null)
    grid.box(0, 0, -13, -12, GUN)
    paintMuzzle(grid, look, [0, -11], [0, 1])
    return [0, -16]
  }
  block(grid, [-4, 4], [-15, -11, -8], body)
  wheels(-12, -10, -5, 5)
  block(grid, [-5, 5], [-12, -7, -2], body)
  grid.box(-1, 1, -5, -5, GLASS)
  wheels(-4, -1, -6, 6)
  block(grid, [-2, 2], [-13, -11, -9], turret)
  for (const x of [-2, 2]) grid.cell(x, -13, deck)
  grid.box(0, 0, -16, -14, GUN)
  paintMuzzle(grid, look, [0, -17], [0, -1])
  return [0, -11]
}

const recoilOf = ({ pose, frame }: FigureLook) => Number(pose === 'attack' && frame === 1)
const isLink = (n: number) => n % 4 === 0

function paintTankFromSide(grid: FigureGrid, look: FigureLook): Spot {
  const { deck, side, top, wall, gun } = paintOf(look)
  const isOld = look.era === 2
  const [from, to] = isOld ? [-10, 9] : [-11, 10]
  const walked = look.pose === 'walk' ? look.frame : 0
  const recoil = recoilOf(look)
  grid.box(from, to, 0, 0, SHADOW)
  block(grid, [from, to], isOld ? [-11, -6, -1] : [-10, -5, -1], [deck, side])
  grid.box(from, to, isOld ? -11 : -10, isOld ? -11 : -10, side)
  if (!isOld) {
    grid.cell(10, -10, null)
    grid.cell(10, -9, side)
  }
  grid.box(from + 1, to - 1, -4, -1, TRACKS)
  grid.box(from, to, -3, -2, TRACKS)
  for (let x = from + 1; x < to; x++) if (isLink(x - from + walked)) grid.cell(x, -2, LINKS)
  if (isOld) {
    block(grid, [-6, 1], [-13, -10, -7], [top, wall])
    for (const x of [-6, 1]) grid.cell(x, -13, null)
    grid.box(2, 9 - recoil, -10, -10, gun)
    grid.box(10 - recoil, 11 - recoil, -11, -9, gun)
    paintMuzzle(grid, look, [12 - recoil, -10], [1, 0])
    return [-3, -12]
  }
  block(grid, [-8, 2], [-11, -8, -6], [top, wall])
  grid.cell(2, -11, null)
  grid.cell(2, -10, wall)
  grid.box(3, 14 - recoil, -9, -9, gun)
  paintMuzzle(grid, look, [15 - recoil, -9], [1, 0])
  return [-3, -10]
}

function paintTank(grid: FigureGrid, look: FigureLook): Spot {
  const { deck, side, top, wall, gun } = paintOf(look)
  const isOld = look.era === 2
  const isFront = look.facing === 0
  const lastTop = isOld ? -6 : -5
  const walked = look.pose === 'walk' ? look.frame : 0
  const recoil = recoilOf(look)
  grid.box(-6, 6, 0, 0, SHADOW)
  block(grid, [-6, 6], [-20, lastTop, -1], [deck, side])
  for (const x of [-6, 5]) grid.box(x, x + 1, -20, -1, TRACKS)
  for (let y = -20; y <= lastTop; y++)
    if (isLink(y + (isOld ? 15 : 16) + (isFront ? 4 - walked : walked))) for (const x of [-6, 6]) grid.cell(x, y, LINKS)
  if (isOld) {
    block(grid, [-3, 3], [-17, -13, -10], [top, wall])
    for (const x of [-3, 3]) grid.cell(x, -17, deck)
  } else block(grid, [-4, 4], [-16, -10, -8], [top, wall])
  const [start, end] = isFront ? (isOld ? [-9, 1] : [-7, 2]) : isOld ? [-24, -18] : [-25, -17]
  const muzzle = isFront ? end - recoil : start + recoil
  grid.box(0, 0, isFront ? start : muzzle, isFront ? muzzle : end, gun)
  if (isOld) grid.box(-1, 1, muzzle, muzzle, gun)
  const forward = isFront ? 1 : -1
  paintMuzzle(grid, look, [0, muzzle + forward], [0, forward])
  return [0, isOld ? -15 : -14]
}

/** A wreck explodes, burns, and smoulders. */
function paintFire(grid: FigureGrid, frame: number, x: number, y: number): void {
  grid.dy = 0
  if (frame === 0) {
    grid.box(x - 3, x + 3, y - 1, y + 1, FIRE)
    grid.box(x - 1, x + 1, y - 3, y + 3, FIRE)
    grid.box(x - 1, x + 1, y - 1, y + 1, FLASH_YELLOW)
    grid.cell(x, y, FLASH_WHITE)
    for (const side of [-3, 3]) {
      grid.cell(x + side, y - 3, FLASH_YELLOW)
      grid.cell(x + side, y + 3, FIRE)
    }
  } else if (frame === 1) {
    grid.box(x - 2, x - 1, y - 1, y, FIRE)
    grid.cell(x - 1, y - 2, FLASH_YELLOW)
    grid.box(x + 1, x + 2, y, y, FIRE)
    grid.cell(x + 1, y - 1, FLASH_YELLOW)
    grid.box(x - 1, x, y - 5, y - 4, DARK_SMOKE)
  } else {
    const up = frame - 2
    grid.box(x - 1, x, y - 3 - up, y - 2 - up, LIGHT_SMOKE)
    grid.box(x, x + 1, y - 6 - up, y - 5 - up, DARK_SMOKE)
    grid.cell(x - 1 + up, y, FIRE)
  }
}
