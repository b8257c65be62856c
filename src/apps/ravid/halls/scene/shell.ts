// Builds the floor, ceiling and walls of a hall, and a short passage behind each doorway. The floor is brightest along
// its middle, the walls above people's heads.
import { Color, type Group } from 'three'
import { addMesh, type Corners, type Point, Quads, type Tone, type Uv } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { InsideHall } from '../hall.ts'
import { DOOR_HEIGHT, DOOR_WIDTH, END_DOOR_WIDTH, HALL_HEIGHT, HALL_WIDTH, PASSAGE_DEPTH } from '../walking.ts'
import type { HallSurfaces } from './surfaces.ts'

const SIDE = HALL_WIDTH / 2
/** The length of the passage behind a doorway. Players can't walk to its end. */
const PASSAGE = 1.4 * PASSAGE_DEPTH

interface Parts {
  surfaces: HallSurfaces
  frames: Quads
  washes: Quads
  track: Track
}

type Way = readonly [nx: number, nz: number]

export function buildShell(group: Group, hall: InsideHall, hue: number, parts: Parts): void {
  const shell = new Shell(hue, parts.washes)
  const end = hall.length / 2
  shell.layFloor(end)
  for (const side of [-1, 1] as const) {
    let z = -end
    const doors = hall.slots.filter((slot) => slot.to && slot.side === side)
    for (const door of doors.sort((a, b) => a.z - b.z)) {
      const from = door.z - DOOR_WIDTH / 2
      const to = door.z + DOOR_WIDTH / 2
      shell.longWall(side, z, from)
      shell.longWall(side, from, to, DOOR_HEIGHT)
      shell.passage([SIDE * side, door.z], [side, 0], DOOR_WIDTH)
      z = to
    }
    shell.longWall(side, z, end)
  }
  shell.endWall(end, 1, true)
  shell.endWall(end, -1, hall.ahead !== null)
  layRunner(shell.runner, end, hue)
  const { surfaces, track } = parts
  for (const [quads, material] of [
    [shell.floor, surfaces.floor],
    [shell.ceiling, surfaces.ceiling],
    [shell.walls, surfaces.wall],
    [shell.runner, surfaces.runner],
    [shell.lights, surfaces.door],
  ] as const)
    addMesh(group, quads, material, track)
}

class Shell {
  readonly floor = new Quads()
  readonly ceiling = new Quads()
  readonly walls = new Quads()
  readonly runner = new Quads()
  readonly lights = new Quads()
  private readonly glow: Color
  private readonly spill: Color

  constructor(
    hue: number,
    private readonly washes: Quads,
  ) {
    this.glow = new Color().setHSL(hue / 360, 0.7, 0.72).multiplyScalar(4)
    this.spill = new Color().setHSL(hue / 360, 0.8, 0.5).multiplyScalar(0.9)
  }

  layFloor(end: number): void {
    for (let z = -end; z < end; z += 2) {
      const to = Math.min(end, z + 2)
      for (const [x0, x1, from, until] of [
        [-SIDE, -3, 0.8, 1.5],
        [-3, 3, 1.5, 1.5],
        [3, SIDE, 1.5, 0.8],
      ] as const) {
        const corners: Corners<readonly [number, number]> = [
          [x0, to],
          [x1, to],
          [x1, z],
          [x0, z],
        ]
        const [a, b, c, d] = corners
        const at = ([x, z]: readonly [number, number]): Point => [x, 0, z]
        const uv = ([x, z]: readonly [number, number]): Uv => [x / 2, z / 2]
        this.floor.quad(
          ...([at(a), at(b), at(c), at(d), [0, 1, 0]] as const),
          [uv(a), uv(b), uv(c), uv(d)],
          [from, until, until, from],
        )
      }
    }
    this.ceiling.flat(-SIDE, -end, SIDE, end, HALL_HEIGHT, { up: false, scale: 4 })
  }

  /** Adds a part of a long wall. `low` is the height at which it begins. */
  longWall(side: -1 | 1, z0: number, z1: number, low = 0): void {
    // A wall can only be seen from one side, which depends on the order of its ends. Both walls must be visible from
    // inside the hall.
    const [from, to] = side < 0 ? [z1, z0] : [z0, z1]
    this.wall([SIDE * side, from], [SIDE * side, to], low, [-side, 0])
  }

  endWall(end: number, side: -1 | 1, hasDoor: boolean): void {
    const run = (x0: number, x1: number, low = 0) =>
      this.wall([-side * x0, side * end], [-side * x1, side * end], low, [0, -side])
    const half = END_DOOR_WIDTH / 2
    if (!hasDoor) {
      run(-SIDE, SIDE)
      return
    }
    run(-SIDE, -half)
    run(-half, half, DOOR_HEIGHT)
    run(half, SIDE)
    this.passage([0, side * end], [0, side], END_DOOR_WIDTH)
  }

  /** Builds a wall in up to three parts. The wall is brightest three units above the floor. */
  private wall(from: readonly [number, number], to: readonly [number, number], low: number, way: Way): void {
    if (Math.hypot(to[0] - from[0], to[1] - from[1]) < 0.001) return
    const tone = (y: number) => 0.84 + 0.76 * Math.sin((y / HALL_HEIGHT) * Math.PI * 0.86 + 0.12)
    let foot = low
    for (const top of [1.4, 3, HALL_HEIGHT]) {
      if (top <= foot) continue
      const look = { scale: HALL_HEIGHT, u: (from[0] + from[1]) / HALL_HEIGHT, tones: [tone(foot), tone(top)] as const }
      this.walls.wall(from, to, [foot, top], way, look)
      foot = top
    }
  }

  /** Adds the passage behind a doorway, with a light at its end. */
  passage([x, z]: readonly [number, number], [nx, nz]: Way, width: number): void {
    const half = width / 2
    const spot = (across: number, y: number, out: number): Point => [
      x + nz * across + nx * out,
      y,
      z - nx * across + nz * out,
    ]
    const lying = (y: number): Corners<Point> => [
      spot(half, y, 0),
      spot(-half, y, 0),
      spot(-half, y, PASSAGE),
      spot(half, y, PASSAGE),
    ]
    const glow = this.glow
    const dim = this.glow.clone().multiplyScalar(0.42)
    this.floor.quad(...lying(0.001), [0, 1, 0], undefined, [dim, dim, glow, glow])
    for (const side of [-1, 1]) {
      const near = spot(half * side, 0, 0)
      const far = spot(half * side, 0, PASSAGE)
      const [from, to] = side > 0 ? [near, far] : [far, near]
      const tones: Corners<Tone> = side > 0 ? [dim, glow, glow, dim] : [glow, dim, dim, glow]
      const high = (at: Point): Point => [at[0], DOOR_HEIGHT, at[2]]
      const uvs = patch(0.5, DOOR_HEIGHT / HALL_HEIGHT)
      this.walls.quad(from, to, high(to), high(from), [-nz * side, 0, nx * side], uvs, tones)
    }
    const [a, b, c, d] = lying(DOOR_HEIGHT)
    this.ceiling.quad(b, a, d, c, [0, -1, 0], patch(0.1, 0.1))
    this.lights.board(spot(0, DOOR_HEIGHT / 2, PASSAGE), [-nx, -nz], width, DOOR_HEIGHT)
    // The light that falls out of the passage onto the hall's floor.
    const fx = x - nx * 1.2
    const fz = z - nz * 1.2
    const reach = width * 0.9
    this.washes.flat(fx - reach, fz - reach, fx + reach, fz + reach, 0.012, { tone: this.spill })
  }
}

/** Texture coordinates for the part of a texture between its corner and the point (u, v). */
const patch = (u: number, v: number): Corners<Uv> => [
  [0, 0],
  [u, 0],
  [u, v],
  [0, v],
]

/** Adds a carpet along the middle of the hall, because an upright phone mostly shows the floor. */
function layRunner(runner: Quads, end: number, hue: number): void {
  const carpet = new Color().setHSL(hue / 360, 0.7, 0.24).multiply(new Color(0.62, 0.62, 1))
  const hem = new Color('#e0aa62').multiplyScalar(1.3)
  for (const [x0, x1, tone] of [
    [-1.3, -1.2, carpet],
    [-1.2, -1.13, hem],
    [-1.13, 1.13, carpet],
    [1.13, 1.2, hem],
    [1.2, 1.3, carpet],
  ] as const)
    runner.flat(x0, -end, x1, end, 0.004, { tone })
  const motif = carpet.clone().multiplyScalar(1.7)
  for (let z = 0.9 - end; z < end - 0.6; z += 1.8)
    for (const [half, y, tone] of [
      [0.62, 0.007, motif],
      [0.5, 0.01, carpet],
      [0.16, 0.013, hem],
    ] as const)
      runner.quad([-half, y, z], [0, y, z + half], [half, y, z], [0, y, z - half], [0, 1, 0], undefined, tone)
}
