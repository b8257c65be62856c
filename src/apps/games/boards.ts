/*
 * Reads the leaderboards and one player's fight results from the reader, and turns their numbers
 * into short texts. Each reply passes through a shape first, so the functions that write the texts
 * work with typed rows. An entry of `BOARDS` ties a path and a shape to the function that makes a
 * `Standing` of a row. Board rows and the user's own fights share their fight fields, and so the
 * same K/D text.
 */
import { listOf, maybe, number, or, type Read, record, type Shape } from '#common/shape.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { RankedPlayer } from '#games/leaders/ranking.tsx'
import { Height, SOMEONE, type Someone } from '#games/trail/who.ts'
import { askReader } from '#reader/answer.ts'

/**
 * Counts fall back to 0, so the comparisons and sums below need no check for undefined.
 */
const amount = or(number, 0)

const SkiRow = record({ ...SOMEONE, best: Height, runs: amount, medals: or(listOf(number), []) })
const MazeRow = record({ ...SOMEONE, best: Height, kills: amount })
/**
 * `kd` stays undefined if it isn't sent, which is what makes `ratio` work it out from kills and
 * deaths.
 */
const fights = { kills: amount, deaths: amount, kd: maybe(number), wins: amount }
const FightRow = record({ ...SOMEONE, ...fights })
const OwnFights = record({ ...fights, level: amount })
export type OwnFights = Read<typeof OwnFights>

const boardGet = <Value>(path: string, shape: Shape<Value>): Promise<Value> =>
  askReader(path, shape, { cache: 'no-store' })

/** Reads the results of somebody's fights; null if they have never fought. */
export async function readOwnFights(address: string): Promise<OwnFights | null> {
  // The encoding keeps a "/" or "?" in the address from changing the path.
  const own = await boardGet(`/api/world/stats/${encodeURIComponent(address)}`, OwnFights)
  // The level doesn't count here: somebody at level 3 with no kills, deaths or wins still gives
  // null.
  return own.kills + own.deaths + own.wins > 0 ? own : null
}

/** Knockouts scored, divided by knockouts suffered: "K/D 1.50". */
const ratio = ({ kills, deaths, kd = deaths > 0 ? kills / deaths : kills }: Omit<OwnFights, 'level'>): string =>
  `K/D ${kd.toFixed(2)}`

/**
 * Zero wins or level 0 yield false, which the filter removes before the join, so no stray " · " is
 * left.
 */
export const ownFightsText = (own: OwnFights): string =>
  [
    `${groupDigits(own.kills)} KO`,
    `${groupDigits(own.deaths)} down`,
    ratio(own),
    own.wins > 0 && counted(own.wins, 'Arena win'),
    own.level > 0 && `level ${own.level}`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * An empty name or handle is passed over like a missing one. The number is compared with undefined
 * because 0 is a valid number and must give "#0".
 */
export const boardName = ({ name, handle, number: held, addr }: Someone): string =>
  name || handle || (held === undefined ? `${addr.slice(0, 6)}…` : `#${held}`)

/** A row of a leaderboard. `own` says how the player is doing, and is only shown if the player is the user. */
export interface Standing extends RankedPlayer {
  own: string
}

const standing = (row: Someone, own: string, rest: Omit<RankedPlayer, 'addr' | 'name'>): Standing => ({
  addr: row.addr,
  name: boardName(row),
  own,
  ...rest,
})

const skiStanding = (row: Read<typeof SkiRow>): Standing =>
  standing(row, `furthest district ${groupDigits(row.best)}${row.runs > 0 ? ` · ${counted(row.runs, 'run')}` : ''}`, {
    score: `district ${groupDigits(row.best)}`,
    medals: row.medals,
  })

const mazeStanding = (row: Read<typeof MazeRow>): Standing => {
  // Undefined for no kills, so that it drops out of the joined line and leaves `extra` unset. With
  // block 12 and 3 kills the line is "best block 12 · 3 down".
  const down = row.kills > 0 ? `${groupDigits(row.kills)} down` : undefined
  return standing(row, [`best block ${groupDigits(row.best)}`, down].filter(Boolean).join(' · '), {
    score: `block ${groupDigits(row.best)}`,
    extra: down,
  })
}

/**
 * `own` is empty because the user's fights are read separately, by `readOwnFights`.
 */
const fightStanding = (row: Read<typeof FightRow>): Standing =>
  standing(row, '', {
    score: `${groupDigits(row.kills)} KO`,
    extra: `${ratio(row)}${row.wins > 0 ? ` · ${groupDigits(row.wins)} won` : ''}`,
  })

/** The leaderboards: the name of each, and how to read it. */
export const BOARDS = {
  ski: {
    name: 'Downhill',
    read: async () => (await boardGet('/api/ski/board', record({ best: listOf(SkiRow) }))).best.map(skiStanding),
  },
  maze: {
    name: 'Maze',
    read: async () => (await boardGet('/api/maze/board', record({ best: listOf(MazeRow) }))).best.map(mazeStanding),
  },
  fights: {
    name: 'Fights',
    read: async () => {
      const leaders = record({ people: listOf(FightRow) })
      return (await boardGet('/api/world/leaders?by=kills&limit=25', leaders)).people.map(fightStanding)
    },
  },
} as const
export type BoardId = keyof typeof BOARDS

/**
 * `Object.hasOwn` looks at the object's own keys, so an inherited name such as "toString" isn't
 * taken for a board.
 */
export const isBoard = (id: string | null): id is BoardId => id !== null && Object.hasOwn(BOARDS, id)
