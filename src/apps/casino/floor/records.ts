// The eight floors: what stands where, what using it does, who works and who plays there.

interface ThingUse {
  readonly game: string
  readonly name: string
  readonly denom?: number
  readonly limits?: readonly [least: number, most: number]
  /**
   * Whether several people can use the thing at the same time. A seat or a machine in a row, for example, is only for
   * one.
   */
  readonly many?: boolean
}
export interface FloorThing {
  readonly id: string
  readonly kind: string
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly part?: 'l' | 'r'
  readonly onWall?: boolean
  readonly use?: ThingUse
  readonly spot?: readonly [x: number, y: number]
  readonly sitter?: number
  readonly staff?: number
}
export type Ground = 'marble' | 'carpet' | 'blue' | 'wood' | 'arcade'
export interface CasinoFloor {
  readonly n: number
  readonly name: string
  readonly ground: Ground
  readonly things: readonly FloorThing[]
  readonly runners: readonly (readonly [x: number, y: number, w: number, h: number, style: 'red' | 'plum'])[]
}

export const FLOOR_COLS = 30
export const FLOOR_ROWS = 18
export const isWallTile = (x: number, y: number) => x <= 0 || x >= FLOOR_COLS - 1 || y <= 1 || y >= FLOOR_ROWS - 1

type More = Partial<Omit<FloorThing, 'id' | 'kind' | 'x' | 'y'>>
const thing = (id: string, kind: string, x: number, y: number, more: More = {}): FloorThing => ({
  id,
  kind,
  x,
  y,
  w: 1,
  h: 1,
  ...more,
})
/** Makes several things of a kind; `make` gets the number of each, from 0 on. */
const row = (count: number, make: (n: number) => FloorThing) => Array.from({ length: count }, (_, n) => make(n))

const range = (least: number, most: number) => `$${least.toLocaleString('en-US')} to $${most.toLocaleString('en-US')}`
const atm = (id: string, x: number, y: number) =>
  thing(id, 'atm', x, y, { spot: [x, y + 1], use: { game: 'bank', name: 'ATM', many: true } })
const pillars = (...places: readonly (readonly [number, number])[]) =>
  places.map(([x, y], n) => thing(`pillar${n}`, 'pillar', x, y))

/** Machines side by side. `guests` has the looks of the guests who always play there, by the number of the machine. */
function bank(
  id: string,
  x: number,
  y: number,
  count: number,
  denom: number,
  guests: Readonly<Record<number, number>>,
) {
  return row(count, (n) => {
    const use: ThingUse = denom
      ? { game: 'slots', name: `$${denom} slot machine`, denom }
      : { game: 'poker', name: 'Video poker, jacks or better' }
    const sitter = guests[n]
    return thing(`${id}${n}`, denom ? 'slot' : 'poker', x + n, y, {
      spot: [x + n, y + 1],
      use,
      ...(sitter === undefined ? {} : { sitter }),
    })
  })
}

const table = (
  id: string,
  game: string,
  title: string,
  box: readonly [number, number, number, number],
  limits: readonly [number, number],
  spot: readonly [number, number],
  staff: number,
  more: Partial<ThingUse> = {},
) =>
  thing(id, game, box[0], box[1], {
    w: box[2],
    h: box[3],
    spot,
    staff,
    use: { game, name: `${title}, ${range(...limits)}`, limits, many: true, ...more },
  })

function couches(...places: readonly (readonly [number, number])[]) {
  const use = { game: 'sit', name: 'A couch' }
  return places.flatMap(([x, y]) => [
    thing(`couch${x}-${y}`, 'couch', x, y, { part: 'l', spot: [x, y + 1], use }),
    thing(`couch${x + 1}-${y}`, 'couch', x + 1, y, { part: 'r', spot: [x + 1, y + 1], use }),
    thing(`table${x}-${y + 2}`, 'lowtable', x, y + 2, { w: 2 }),
  ])
}

const SEATED: Readonly<Record<string, number>> = { '5-4': 1, '9-4': 3, '24-4': 4, '4-6': 5, '20-6': 2 }
const SEAT_COLUMNS = [3, 4, 5, 6, 8, 9, 10, 11, 18, 19, 20, 21, 23, 24, 25, 26]

const arcade = (id: string, kind: string, x: number, y: number, game: string, title: string, more: More = {}) =>
  thing(id, kind, x, y, { spot: [x, y + (more.h ?? 1)], use: { game, name: title }, ...more })

const booth = (game: string, title: string, x: number, y: number, staff: number) =>
  table(`booth-${game}`, 'booth', title, [x, y, 3, 2], [1, 5], [x + 1, y + 2], staff, { game })

const everywhere = [
  thing('elevator', 'elevator', 14, 1, {
    w: 2,
    onWall: true,
    spot: [14, 2],
    use: { game: 'elevator', name: 'Elevator' },
  }),
  ...(
    [
      [1, 2],
      [28, 2],
      [1, 16],
      [28, 16],
    ] as const
  ).map(([x, y], n) => thing(`plant${n}`, 'plant', x, y)),
]

export const FLOORS: readonly CasinoFloor[] = [
  {
    n: 1,
    name: 'Lobby',
    ground: 'marble',
    runners: [
      [13, 10, 4, 7, 'red'],
      [14, 2, 2, 5, 'red'],
    ],
    things: [
      ...everywhere,
      atm('atm', 3, 2),
      thing('cage', 'cage', 5, 2, {
        w: 4,
        spot: [7, 3],
        staff: 2,
        use: { game: 'cage', name: 'The cage', many: true },
      }),
      thing('fountain', 'fountain', 13, 7, { w: 4, h: 3 }),
      ...pillars([9, 5], [20, 5], [9, 11], [20, 11]),
      ...(
        [
          [12, 13],
          [12, 15],
          [17, 13],
          [17, 15],
        ] as const
      ).map(([x, y], n) => thing(`post${n}`, 'post', x, y)),
      thing('doors', 'doors', 13, 17, {
        w: 4,
        onWall: true,
        spot: [14, 16],
        use: { game: 'exit', name: 'Leave the casino' },
      }),
      ...bank('lobby-slot', 21, 2, 7, 1, { 1: 1, 4: 4 }),
    ],
  },
  {
    n: 2,
    name: 'Slots and video poker',
    ground: 'carpet',
    runners: [
      [13, 2, 4, 12, 'plum'],
      [2, 14, 26, 2, 'plum'],
    ],
    things: [
      ...everywhere,
      atm('atm2', 12, 2),
      ...bank('a1-', 2, 3, 9, 1, { 2: 2 }),
      ...bank('a2-', 19, 3, 9, 5, { 6: 3 }),
      ...bank('b1-', 2, 7, 9, 0, { 5: 5 }),
      ...bank('b2-', 19, 7, 9, 25, { 1: 1 }),
      ...bank('c1-', 2, 11, 9, 5, { 7: 4 }),
      ...bank('c2-', 19, 11, 9, 0, { 3: 2 }),
    ],
  },
  {
    n: 3,
    name: 'Blackjack',
    ground: 'carpet',
    runners: [
      [14, 2, 2, 7, 'plum'],
      [2, 14, 26, 2, 'plum'],
    ],
    things: [
      ...everywhere,
      table('bj1', 'blackjack', 'Blackjack together', [3, 5, 3, 3], [5, 500], [4, 8], 0, { game: 'together' }),
      table('bj2', 'blackjack', 'Blackjack', [13, 9, 3, 3], [25, 1000], [14, 12], 1),
      table('bj3', 'blackjack', 'Blackjack', [23, 5, 3, 3], [100, 5000], [24, 8], 3),
      atm('atm3', 26, 2),
      ...pillars([9, 4], [20, 4], [9, 13], [20, 13]),
    ],
  },
  {
    n: 4,
    name: 'Race book',
    ground: 'blue',
    runners: [
      [14, 2, 2, 11, 'red'],
      [2, 13, 26, 2, 'red'],
    ],
    things: [
      ...everywhere,
      thing('board-odds', 'board', 3, 1, {
        w: 10,
        onWall: true,
        spot: [7, 2],
        use: { game: 'race', name: 'The race board', many: true },
      }),
      thing('board-track', 'board', 17, 1, {
        w: 10,
        onWall: true,
        spot: [22, 2],
        use: { game: 'race', name: 'The race board', many: true },
      }),
      thing('window', 'window', 21, 10, {
        w: 6,
        h: 2,
        spot: [23, 12],
        staff: 1,
        use: { game: 'race', name: 'Betting windows', many: true },
      }),
      atm('atm4', 2, 11),
      ...[4, 6].flatMap((y) =>
        SEAT_COLUMNS.map((x) => {
          const sitter = SEATED[`${x}-${y}`]
          return thing(`seat${x}-${y}`, 'seat', x, y, sitter === undefined ? {} : { sitter })
        }),
      ),
    ],
  },
  {
    n: 5,
    name: 'The lounge',
    ground: 'wood',
    runners: [
      [2, 5, 4, 3, 'plum'],
      [6, 5, 4, 3, 'plum'],
      [10, 5, 4, 3, 'plum'],
      [10, 10, 4, 3, 'plum'],
      [15, 10, 4, 3, 'plum'],
    ],
    things: [
      ...everywhere,
      thing('view', 'view', 2, 1, { w: 10, onWall: true }),
      ...couches([3, 5], [7, 5], [11, 5], [11, 10], [16, 10]),
      thing('bar', 'bar', 20, 2, { w: 8, h: 2, staff: 3 }),
      ...row(8, (n) =>
        thing(`stool${n}`, 'stool', 20 + n, 4, { spot: [20 + n, 5], use: { game: 'sit', name: 'A bar stool' } }),
      ),
      thing('stage', 'stage', 2, 11, { w: 6, h: 0 }),
      thing('piano', 'piano', 3, 12, { w: 2, h: 2, spot: [4, 14], use: { game: 'piano', name: 'The piano' } }),
    ],
  },
  {
    n: 6,
    name: 'Roulette, craps and lotto',
    ground: 'carpet',
    runners: [
      [14, 2, 2, 5, 'plum'],
      [2, 15, 26, 2, 'plum'],
    ],
    things: [
      ...everywhere,
      thing('moneywheel', 'moneywheel', 24, 13, {
        w: 3,
        spot: [25, 14],
        use: { game: 'wheel', name: 'The money wheel', many: true },
      }),
      thing('lottoboard', 'lottoboard', 17, 1, { w: 8, onWall: true }),
      thing('lotto', 'lotto', 18, 3, {
        w: 6,
        spot: [20, 4],
        staff: 2,
        use: { game: 'keno', name: 'Velmora Lotto', many: true },
      }),
      table('roulette1', 'roulette', 'Roulette', [2, 6, 6, 2], [1, 500], [5, 8], 0),
      table('roulette2', 'roulette', 'Roulette', [2, 11, 6, 2], [5, 2000], [5, 13], 1),
      table('craps', 'craps', 'Craps', [11, 7, 7, 3], [5, 1000], [14, 10], 3),
      table('baccarat', 'baccarat', 'Baccarat', [22, 8, 3, 3], [10, 2000], [23, 11], 2),
      atm('atm6', 27, 12),
      ...pillars([9, 4], [27, 6], [9, 14], [20, 14]),
    ],
  },
  {
    n: 7,
    name: 'The arcade',
    ground: 'arcade',
    runners: [
      [14, 2, 2, 9, 'plum'],
      [2, 14, 26, 2, 'plum'],
    ],
    things: [
      ...everywhere,
      thing('arcadesign', 'arcadesign', 3, 1, { w: 8, onWall: true }),
      thing('prizes', 'prizecounter', 19, 2, {
        w: 8,
        h: 2,
        spot: [23, 4],
        staff: 1,
        use: { game: 'prizes', name: 'The prize counter', many: true },
      }),
      thing('ticketwheel', 'ticketwheel', 13, 11, {
        w: 3,
        spot: [14, 12],
        use: { game: 'twheel', name: 'The ticket wheel, $1 a spin', many: true },
      }),
      atm('atm7', 27, 13),
      ...row(3, (n) => arcade(`ring${n}`, 'fireflyring', 11 + n, 7, 'ring', 'Firefly Ring, $1 a play')),
      ...row(3, (n) => arcade(`peg${n}`, 'pegtumble', 16 + n, 7, 'peg', 'Peg Tumble, $1 a play')),
      ...row(3, (n) =>
        arcade(`tide${n}`, 'cointide', 17 + n, 13, 'tide', 'Coin Tide, $1 a play', n === 2 ? { sitter: 5 } : {}),
      ),
      ...row(5, (n) =>
        arcade(
          `alley${n}`,
          'alley',
          3 + n,
          3,
          'alley',
          'Vyk Alley, $1 a game',
          n === 3 ? { h: 3, sitter: 2 } : { h: 3 },
        ),
      ),
      ...row(5, (n) =>
        arcade(`bop${n}`, 'bopper', 3 + n, 10, 'bop', 'Bug Bop, $1 a game', n === 1 ? { sitter: 4 } : {}),
      ),
      ...row(5, (n) =>
        arcade(
          `hoops${n}`,
          'hoops',
          20 + n,
          9,
          'hoops',
          'Velmora Hoops, $1 a game',
          n === 2 ? { h: 2, sitter: 3 } : { h: 2 },
        ),
      ),
    ],
  },
  {
    n: 8,
    name: 'The back room',
    ground: 'wood',
    runners: [
      [14, 2, 2, 12, 'red'],
      [2, 14, 26, 2, 'red'],
    ],
    things: [
      ...everywhere,
      booth('headstails', 'Heads or Tails', 3, 4, 0),
      booth('whichhand', 'Which Hand', 9, 4, 1),
      booth('fingers', 'Guess How Many Fingers', 18, 4, 2),
      booth('picknumber', 'Pick a Number', 24, 4, 3),
      booth('rps', 'Rock Paper Scissors', 6, 10, 5),
      booth('war', 'War', 21, 10, 4),
      thing('backsign', 'backsign', 4, 1, { w: 7, onWall: true }),
      thing('houserules', 'houserules', 19, 1, { w: 7, onWall: true }),
      atm('atm8', 27, 13),
    ],
  },
]

export const floorByNumber = (n: number): CasinoFloor => {
  const [lobby] = FLOORS
  const floor = FLOORS[Math.min(8, Math.max(1, n)) - 1] ?? lobby
  if (!floor) throw new Error('The casino has no floors.')
  return floor
}

export interface MachineRow {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly kind: string
  readonly denom: number
}
/** Finds the rows of equal slot machines or poker machines that stand side by side. */
export function machineRows({ things }: CasinoFloor): readonly MachineRow[] {
  const machines = things
    .filter(({ kind }) => kind === 'slot' || kind === 'poker')
    .sort((a, b) => a.y - b.y || a.x - b.x)
  const rows: MachineRow[] = []
  for (const { x, y, kind, use } of machines) {
    const denom = use?.denom ?? 0
    const last = rows.at(-1)
    if (last && last.y === y && last.x + last.w === x && last.kind === kind && last.denom === denom)
      rows[rows.length - 1] = { ...last, w: last.w + 1 }
    else rows.push({ x, y, w: 1, kind, denom })
  }
  return rows
}
