// Reads the records of all fights from the reader: the leaderboards, one player's numbers, the tournament of each
// block, and the transactions that hold them.
import { Failure } from '#common/errors.ts'
import {
  allOf,
  anything,
  as,
  count,
  listOf,
  maybe,
  number,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { bodyOf, readAnswer } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { personName } from '../rooms/people.ts'

const whole = or(number, 0)
const numberOrNull = orNull(number)
const truth: Shape<boolean> = as(anything, Boolean)
const named = { addr: text, name: personName, number: numberOrNull }

export const LeaderRow = record({
  ...named,
  /** The player's place on this board. */
  rank: number,
  level: orNull(count),
  xp: whole,
  kills: whole,
  wins: whole,
  kd: whole,
  accuracy: whole,
  hits: whole,
  rounds: whole,
})
export type LeaderRow = Read<typeof LeaderRow>

export const WorldStats = record({
  addr: text,
  level: orNull(count),
  xp: numberOrNull,
  /** Knockouts that the player made. */
  kills: whole,
  /** Knockouts that the player suffered. */
  deaths: whole,
  kd: whole,
  hits: whole,
  /** How many shots and swings the player made. */
  uses: whole,
  /** The share of shots and swings that hit. */
  accuracy: whole,
  /** How much harm the player has done to others. */
  dealt: whole,
  rounds: whole,
  wins: whole,
  best: numberOrNull,
})
export type WorldStats = Read<typeof WorldStats>

export const TournamentRow = record({
  ...named,
  place: number,
  points: whole,
  rounds: whole,
  wins: whole,
  podiums: whole,
  kills: whole,
  best: numberOrNull,
})
export type TournamentRow = Read<typeof TournamentRow>

export const TournamentView = record({
  /** The block whose tournament is shown; null if there is none yet. */
  showing: numberOrNull,
  /** The current block. */
  block: numberOrNull,
  over: truth,
  /** The transaction that carries the standings; null until there is one. */
  chain: orNull(text),
  standings: listOf(TournamentRow),
  recent: listOf(record({ block: number, winner: orNull(record(named)), players: whole, chain: orNull(text) })),
})
export type TournamentView = Read<typeof TournamentView>

/** Where a player's numbers stand on chain. */
const ChainRecords = record({
  live: maybe(record({ outpoint: text })),
  badge: maybe(text),
  standing: maybe(record({ txid: text })),
  /** The newest first. */
  tournaments: listOf(record({ block: number, txid: text })),
})
export type ChainRecords = Read<typeof ChainRecords>

const Board = record({ people: as(allOf(anything), listOf(LeaderRow)) })
/** `latest` is the newest transaction with everybody's standings; null if there is none yet. */
const WorldChain = record({ standings: record({ latest: orNull(text) }) })

/** Returns null if anything goes wrong, even if the reader refuses. */
const askWorld = async <Value>(path: string, shape: Shape<Value>): Promise<Value | null> => {
  try {
    return bodyOf(await readAnswer(await readerFetchOnce(`/api/world/${path}`)), shape)
  } catch {
    return null
  }
}

export const fetchWorldLeaders = async (board: string, limit = 50): Promise<LeaderRow[] | null> =>
  (await askWorld(`leaders?by=${board}&limit=${limit}`, Board))?.people ?? null

export const fetchWorldStats = (address: string): Promise<WorldStats | null> =>
  askWorld(`stats/${encodeURIComponent(address)}`, WorldStats)

/** Reads the tournament of a block, or the current one if `block` is null. Returns null if that fails. */
export const fetchWorldTournament = (block: number | null = null): Promise<TournamentView | null> =>
  askWorld(`tournament${block === null ? '' : `?block=${block}`}`, TournamentView)

export const fetchWorldChainOf = (address: string): Promise<ChainRecords | null> =>
  askWorld(`chain/${encodeURIComponent(address)}`, ChainRecords)

export const fetchWorldChain = (): Promise<Read<typeof WorldChain> | null> => askWorld('chain', WorldChain)

/** Turns a missing answer into an error that can be shown, for screens that ask again by themselves. */
export async function answered<Value>(asked: Promise<Value | null>): Promise<Value> {
  const answer = await asked
  if (answer === null) throw new Failure('busy', 'The reader did not answer. Trying again in a moment.')
  return answer
}
