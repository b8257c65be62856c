// Stops the player at hurdles, barrels, crates and decor.
import { cellKey, toCell } from '../layout/ground/grid.ts'
import type { HurdlePlace, Maze } from '../layout/types.ts'
import type { MazeProp } from '../world.ts'

const BODY_RADIUS = 1.4
const RUBBLE = { high: 1.2, reach: 4 }
const LOW_WALL = { high: 1, long: 5.4, thick: 2.65 }

interface Circle {
  readonly x: number
  readonly z: number
  readonly r: number
}

/** A step that the player wants to take. Obstacles change it. */
interface Step {
  dx: number
  dz: number
}

/**
 * Removes only the part of a step that leads towards an obstacle, so that people slide along its side. People who are
 * inside an obstacle can walk out of it.
 */
export class Obstacles {
  private readonly decor = new Map<number, Circle>()

  constructor(
    private readonly maze: Pick<Maze, 'decor' | 'hurdles'>,
    private readonly props: ReadonlyMap<number, MazeProp>,
  ) {
    for (const { key, solid } of maze.decor) if (solid) this.decor.set(key, solid)
  }

  /** Changes a step that begins at (x, z). `h` is the height of the player's feet above the floor. */
  bend(step: Step, x: number, z: number, h: number): void {
    const gx = toCell(x)
    const gy = toCell(z)
    for (let cy = gy - 1; cy <= gy + 1; cy++) {
      for (let cx = gx - 1; cx <= gx + 1; cx++) {
        const key = cellKey(cx, cy)
        const prop = this.props.get(key)
        if (prop && !prop.gone) along(step, x, z, prop, prop.r + BODY_RADIUS)
        const solid = this.decor.get(key)
        if (solid) along(step, x, z, solid, solid.r + BODY_RADIUS)
        const hurdle = this.maze.hurdles.get(key)
        if (hurdle?.kind === 'rubble' && h < RUBBLE.high) along(step, x, z, hurdle, RUBBLE.reach)
        if (hurdle?.kind === 'low-wall' && h < LOW_WALL.high) halt(step, x, z, hurdle)
      }
    }
  }
}

/** Removes the part of a step that leads into a circle. */
function along(step: Step, x: number, z: number, middle: Pick<Circle, 'x' | 'z'>, reach: number): void {
  const ox = x - middle.x
  const oz = z - middle.z
  const away = Math.hypot(ox, oz)
  if (away === 0 || Math.hypot(ox + step.dx, oz + step.dz) >= reach) return
  const inward = (step.dx * ox + step.dz * oz) / away
  if (inward >= 0) return
  step.dx -= (inward * ox) / away
  step.dz -= (inward * oz) / away
}

/** Removes the part of a step that leads into a low wall, which is rectangular. */
function halt(step: Step, x: number, z: number, { x: cx, z: cz, across }: HurdlePlace): void {
  const [wide, deep] = across ? [LOW_WALL.long, LOW_WALL.thick] : [LOW_WALL.thick, LOW_WALL.long]
  const ox = x - cx
  const oz = z - cz
  const isIn = (px: number, pz: number) => Math.abs(px) < wide && Math.abs(pz) < deep
  if (isIn(ox + step.dx, oz) && Math.abs(ox + step.dx) < Math.abs(ox)) step.dx = 0
  if (isIn(ox + step.dx, oz + step.dz) && Math.abs(oz + step.dz) < Math.abs(oz)) step.dz = 0
}
