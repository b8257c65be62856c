// The floor of the arena: a circle of sand inside a wall, with crates, walls and posts to hide behind. Its middle is
// (0, 0), and the gate is at its +z side.
export const ARENA_FLOOR_RADIUS = 40
export const ARENA_WALL_HEIGHT = 6
export const ARENA_STANDS_TOP = 16
/** The part of the stands where spectators can walk, on top of the wall. */
export const STANDS_INNER_RADIUS = ARENA_FLOOR_RADIUS + 0.7
export const STANDS_OUTER_RADIUS = ARENA_FLOOR_RADIUS + 3.6
export const ARENA_GATE_WIDTH = 7
/** Just inside the gate, facing the middle. */
export const ARENA_ENTRY = { x: 0, z: 37, yaw: 0 } as const

export interface ArenaBox {
  x0: number
  z0: number
  x1: number
  z1: number
  h: number
  kind: 'wall' | 'crate'
}

export interface ArenaPost {
  x: number
  z: number
  r: number
  h: number
}

const wall = (x0: number, x1: number, z0: number, z1: number, h: number): ArenaBox => ({
  x0,
  z0,
  x1,
  z1,
  h,
  kind: 'wall',
})

const LOW = 1.3
const HIGH = 3.2
const WALLS = [
  wall(-6, -1.2, -7.4, -6.6, LOW),
  wall(1.2, 6, -7.4, -6.6, LOW),
  wall(-6, -1.2, 6.6, 7.4, LOW),
  wall(1.2, 6, 6.6, 7.4, LOW),
  wall(-7.4, -6.6, -6, -1.2, LOW),
  wall(6.6, 7.4, 1.2, 6, LOW),
  wall(-5, 5, -15, -14, HIGH),
  wall(-5, 5, 14, 15, HIGH),
  wall(-15, -14, -5, 5, HIGH),
  wall(14, 15, -5, 5, HIGH),
]

export const CRATE = 2.2
/** The middle of each stack of crates, and how many crates it has. */
const CRATES: readonly (readonly [x: number, z: number, high?: 2])[] = [
  [10, -29],
  [12.4, -29, 2],
  [11.2, -26.8],
  [27, -12],
  [29.4, -12],
  [28.2, -9.8, 2],
  [29, 11],
  [29, 13.4, 2],
  [-29, 11],
  [-26.8, 11],
  [-28, 13.3, 2],
  [-27, -12],
  [-27, -14.4, 2],
  [-11, -29],
  [-13.4, -29],
  [-12.2, -31.2, 2],
  [13, 27],
  [15.4, 27, 2],
  [-13, 27],
  [-15.4, 27],
  [-14.2, 29.2, 2],
]

const hundredths = (value: number): number => Math.round(value * 100) / 100

export const ARENA_FLOOR: { readonly boxes: readonly ArenaBox[]; readonly posts: readonly ArenaPost[] } = {
  boxes: [
    ...WALLS,
    ...CRATES.map(([x, z, high = 1]): ArenaBox => {
      const half = CRATE / 2
      return { x0: x - half, z0: z - half, x1: x + half, z1: z + half, h: CRATE * high, kind: 'crate' }
    }),
  ],
  posts: Array.from({ length: 8 }, (_, i) => {
    const angle = (i / 8) * Math.PI * 2 + Math.PI / 8
    return { x: hundredths(20 * Math.sin(angle)), z: hundredths(-20 * Math.cos(angle)), r: 1.2, h: 7 }
  }),
}
