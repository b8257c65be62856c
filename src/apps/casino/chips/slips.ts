// Race bets and lotto tickets that wait for the block that decides them.
import { now } from '#common/clock.ts'
import { newId } from '#common/random.ts'
import {
  allOf,
  as,
  listOf,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  readAs,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { LOTTO_MAX_PICKS, LOTTO_NUMBERS } from '../rules/lotto.ts'
import { roundTenth } from '../rules/money.ts'
import { HORSES_PER_RACE, type Odds } from '../rules/races.ts'
import { keyOf, readKeptJson, together, writeKeptJson } from './kept.ts'

const whole = (most: number): Shape<number> =>
  as(number, (value) => (Number.isInteger(value) && value >= 1 && value <= most ? value : MISFIT))
const height = whole(1_000_000_000)
const dollars = as(number, (value) => (value > 0 && value <= 10_000_000 ? value : MISFIT))
const odds = as(allOf(whole(1000)), (value): Odds | typeof MISFIT => {
  const [a, b, more] = value
  return a && b && !more ? [a, b] : MISFIT
})
const picks = as(allOf(whole(LOTTO_NUMBERS)), (value) =>
  value.length >= 1 && value.length <= LOTTO_MAX_PICKS && new Set(value).size === value.length ? value : MISFIT,
)

const RaceSlipShape = record({
  id: text,
  /** The height of the block that decides the race. */
  race: height,
  post: whole(HORSES_PER_RACE),
  /** The horse's name. If the block before the race is replaced, another horse may run from that post. */
  horse: maybe(text),
  kind: oneOf('win', 'place', 'show'),
  /** Dollars staked. */
  amount: dollars,
  /** The odds when the bet was placed. */
  odds,
  at: or(number, 0),
})
const LottoTicketShape = record({
  id: text,
  /** The height of the block that draws the balls. */
  draw: height,
  /** Ascending. */
  picks,
  price: dollars,
  at: or(number, 0),
})
export const Slips = record({ bets: listOf(RaceSlipShape), tickets: listOf(LottoTicketShape) })

export type RaceSlip = Read<typeof RaceSlipShape>
export type LottoTicket = Read<typeof LottoTicketShape>
export type CasinoSlips = Read<typeof Slips>

/** The slips that the device keeps, without damaged ones. */
export const slipsOf = (identity: string): CasinoSlips =>
  readAs(Slips, readKeptJson(keyOf('slips', identity))) ?? { bets: [], tickets: [] }

export const saveSlips = (identity: string, slips: CasinoSlips): void => writeKeptJson(keyOf('slips', identity), slips)

/** Adds slips, except those that the device already has. */
export const addSlips = (identity: string, { bets, tickets }: CasinoSlips): void =>
  together(() => {
    const here = slipsOf(identity)
    const known = new Set([...here.bets, ...here.tickets].map(({ id }) => id))
    const isNew = ({ id }: { id: string }) => !known.has(id)
    saveSlips(identity, {
      bets: [...bets.filter(isNew), ...here.bets],
      tickets: [...tickets.filter(isNew), ...here.tickets],
    })
  })

/**
 * Adds the bet to the slip for the same race, horse, kind and odds, or makes a new slip. Call this and take the stake
 * inside the same `together`.
 */
export const addRaceBet = (identity: string, bet: Omit<RaceSlip, 'id' | 'at'>): RaceSlip =>
  together(() => {
    const slips = slipsOf(identity)
    const key = ({ race, post, horse, kind, odds }: typeof bet) => [race, post, horse, kind, ...odds].join()
    const old = slips.bets.find((slip) => key(slip) === key(bet))
    const slip = old ? { ...old, amount: roundTenth(old.amount + bet.amount) } : { id: newId(), ...bet, at: now() }
    const bets = old ? slips.bets.map((one) => (one === old ? slip : one)) : [...slips.bets, slip]
    saveSlips(identity, { ...slips, bets })
    return slip
  })

/**
 * Adds a ticket. Returns null if the identity already holds one for that draw. Call this and take the price inside the
 * same `together`.
 */
export const addLottoTicket = (identity: string, ticket: Omit<LottoTicket, 'id' | 'at'>): LottoTicket | null =>
  together(() => {
    const slips = slipsOf(identity)
    if (slips.tickets.some(({ draw }) => draw === ticket.draw)) return null
    const slip = { id: newId(), ...ticket, picks: [...ticket.picks].sort((a, b) => a - b), at: now() }
    saveSlips(identity, { ...slips, tickets: [...slips.tickets, slip] })
    return slip
  })

export const betsOnRace = (identity: string, race: number): RaceSlip[] =>
  slipsOf(identity).bets.filter((slip) => slip.race === race)

export const ticketForDraw = (identity: string, draw: number): LottoTicket | null =>
  slipsOf(identity).tickets.find((slip) => slip.draw === draw) ?? null

/**
 * Returns the heights of the blocks that decide open slips and already exist, in ascending order. A race also needs the
 * block before it, which chooses the horses.
 */
export function blocksNeeded({ bets, tickets }: CasinoSlips, tipHeight: number): number[] {
  const races = bets.filter(({ race }) => race <= tipHeight).flatMap(({ race }) => [race - 1, race])
  const draws = tickets.map(({ draw }) => draw).filter((draw) => draw <= tipHeight)
  return [...new Set([...races, ...draws])].sort((a, b) => a - b)
}
