// The messages that a world room sends to its members, and how each one is read.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import {
  allOf,
  anything,
  as,
  count,
  either,
  like,
  line,
  listOf,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { coordinate, personName } from './people.ts'

const LINE_LENGTH = 200
const CLUE_LENGTH = 280
/**
 * The longest that another player's throw may fly, or their fire may burn, in seconds. Longer times in a message are
 * cut.
 */
const EFFECT_SECONDS = 10

const truth: Shape<boolean> = as(anything, Boolean)
const whole = or(number, 0)
const numberOrNull = orNull(number)
const clue = or(line(CLUE_LENGTH), '')

export type Point = readonly [x: number, y: number, z: number]
const point: Shape<Point> = as(allOf(number), ([x, y, z, ...more]) =>
  x === undefined || y === undefined || z === undefined || more.length > 0 ? MISFIT : [x, y, z],
)

/** Numbers by name, such as rounds by weapon; null if the value is not a record. */
const counts: Shape<Record<string, number> | null> = (value) =>
  typeof value !== 'object' || value === null || Array.isArray(value)
    ? null
    : Object.fromEntries(Object.entries(value).filter((entry) => Number.isFinite(entry[1])))

export const WorldRank = record({
  /** The number of the level, from 0 to 59. */
  i: count,
  name: or(text, ''),
  pips: or(number, 1),
  /** The badge's name, such as "silver-1-2". */
  badge: or(text, ''),
  xp: whole,
  /** The experience points at which this rank begins. */
  from: whole,
  /** The experience points at which the next rank begins; null for the highest rank. */
  next: numberOrNull,
  /** Ids of the weapons that this rank allows. */
  open: listOf(text),
  /** Whether the player has only just reached this rank. */
  up: truth,
  /** The next weapon that the player will get, and the rank that brings it. */
  nextOpen: maybe(record({ weapon: text, rank: record({ name: text, pips: number }) })),
})
export type WorldRank = Read<typeof WorldRank>

/** Undefined if the room has no ranks; null if the player has none. */
const toldRank: Shape<WorldRank | null | undefined> = (value) =>
  value === undefined ? undefined : orNull(WorldRank)(value)

const otherThan0 =
  (otherwise: number): Shape<number> =>
  (value) =>
    typeof value === 'number' && value > 0 ? value : otherwise

export const WorldYou = record({
  /** The player's address if they have signed in, otherwise something random. */
  id: text,
  signed: truth,
  name: personName,
  number: numberOrNull,
  /** How far chat messages reach, in the room's units. */
  hear: otherThan0(30),
  /** How far voices can be heard, in the room's units. */
  voice: otherThan0(40),
  hp: or(number, 100),
  /** Whether the player may fight here. */
  fights: truth,
  rank: toldRank,
  /** Ids of the weapons allowed here; null for all. */
  hands: orNull(as(allOf(anything), (ids) => ids.map(String))),
  /** How many rounds everybody gets for each weapon; null if the room doesn't set this. */
  kit: counts,
})
export type WorldYou = Read<typeof WorldYou>

const FX_KINDS = ['swing', 'shot', 'flame', 'throw', 'boom', 'fire', 'mine', 'unmine', 'flash'] as const

export const WorldFx = record({
  /** The player who caused the effect. */
  id: text,
  k: oneOf(...FX_KINDS),
  w: maybe(text),
  f: maybe(point),
  t: maybe(point),
  d: maybe(point),
  /** How long a throw flies or a fire burns, in seconds. */
  s: maybe(as(number, (seconds) => Math.min(EFFECT_SECONDS, seconds))),
  /** A bomb's or a mine's own id. */
  b: maybe(text),
})
export type WorldFx = Read<typeof WorldFx>

export const WorldHurt = record({
  to: text,
  hp: number,
  /** The weapon's id, or "ring" if the player was outside the arena's closing ring. */
  w: or(text, ''),
  harm: whole,
  /** Whether the player was knocked out. */
  down: truth,
  by: orNull(text),
  byName: personName,
  byNumber: numberOrNull,
  toName: personName,
  toNumber: numberOrNull,
})
export type WorldHurt = Read<typeof WorldHurt>

export const WorldSelf = record({
  hp: number,
  down: truth,
  /** How often the player has knocked somebody out. */
  kos: whole,
  /** How often the player was knocked out. */
  downs: whole,
  /** Milliseconds until a knocked-out player gets up. */
  back: whole,
})
export type WorldSelf = Read<typeof WorldSelf>

/** A hidden prize within sight. */
export const HuntPrize = record({
  id: text,
  x: number,
  y: number,
  z: number,
  clue,
  /** The outpoint of the prize's picture. Any other text is dropped, because this becomes part of a web address. */
  picture: maybe(like(/^[0-9a-f]{64}_\d{1,9}$/i)),
})
export type HuntPrize = Read<typeof HuntPrize>

export const HuntFound = record({
  prize: text,
  by: orNull(text),
  name: personName,
  number: numberOrNull,
  clue,
})
export type HuntFound = Read<typeof HuntFound>

const Standing = record({ addr: or(text, ''), name: personName, number: numberOrNull, points: whole })

/** The standings so far in the arena's tournament for the newest block. */
export const BlockTournament = record({
  block: count,
  top: listOf(Standing),
  you: orNull(record({ place: number, of: number, points: number })),
})
export type BlockTournament = Read<typeof BlockTournament>

export const SaidLine = record({
  id: text,
  name: personName,
  number: numberOrNull,
  text: or(line(LINE_LENGTH), ''),
  x: coordinate,
  z: coordinate,
  at: (value) => (typeof value === 'number' && Number.isFinite(value) ? value : now()),
})
export type WorldChatLine = Read<typeof SaidLine> & { readonly mine: boolean }

const ringKey = as(allOf(number), ([t, cx, cz, r, dps]) =>
  t === undefined || cx === undefined || cz === undefined || r === undefined || dps === undefined
    ? MISFIT
    : ([t, cx, cz, r, dps] as const),
)

const Fighter = record({
  /** Whether the player takes part in this round. */
  in: truth,
  alive: truth,
  kills: whole,
  place: numberOrNull,
  /** What knocked the player out: a weapon's id, or "ring" for the closing ring. "left" if the player left. */
  how: orNull(text),
  spawn: orNull(record({ x: number, z: number, yaw: number })),
  /** How many rounds the player has left for each weapon. */
  ammo: counts,
})
const WATCHING = { in: false, alive: false, kills: 0, place: null, how: null, spawn: null, ammo: null }

/** A round of the arena. Times are milliseconds of the reader's clock. */
export const ArenaState = record({
  /** "waiting", "countdown", "live" or "over". */
  phase: text,
  /** How many ready players a round needs. */
  min: whole,
  /** How many players are ready. */
  ready: whole,
  startsAt: whole,
  startedAt: whole,
  endsAt: whole,
  /** The round's own number or name. */
  round: either(number, text),
  alive: whole,
  players: whole,
  /**
   * The steps of the closing ring: for each one, its time in ms since the start of the round, the ring's centre and
   * radius, and the harm that it does in a second to players outside.
   */
  ring: listOf(ringKey),
  you: or(Fighter, WATCHING),
  winner: orNull(record({ id: text, name: personName, number: numberOrNull })),
  top: listOf(record({ place: numberOrNull, id: text, name: personName, number: numberOrNull, kills: whole })),
  /** The time on the reader's clock when this message was sent. */
  now: number,
})
export type ArenaState = Read<typeof ArenaState>

/** The casino's shared card table. Only its seats are checked here. */
export interface TableState extends Readonly<Record<string, unknown>> {
  readonly seats: readonly unknown[]
}
export const TableState: Shape<TableState> = (value) => {
  const seats = pick(value, 'seats')
  return Array.isArray(seats) ? { ...(value as object), seats } : MISFIT
}
