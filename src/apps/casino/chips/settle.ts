// Pays race bets and lotto tickets whose blocks are known, and puts the results into words.
import { caughtCount, lottoReturn } from '../rules/lotto.ts'
import { formatCount, formatDollars, roundTenth, toChipUnits } from '../rules/money.ts'
import { type RaceRun, raceBetReturn } from '../rules/races.ts'
import { lottoBalls, raceRun } from './blocks.ts'
import { addChips } from './chips.ts'
import { together } from './kept.ts'
import { type LottoTicket, type RaceSlip, saveSlips, slipsOf } from './slips.ts'

interface Sums {
  /** Dollars staked on the race or the draw, and dollars paid back. */
  readonly staked: number
  readonly back: number
}
interface SettledRace extends Sums {
  readonly n: number
  readonly ran: RaceRun
  readonly bets: readonly { readonly slip: RaceSlip; readonly paid: number }[]
}
interface SettledDraw extends Sums {
  readonly n: number
  readonly balls: readonly number[]
  readonly tickets: readonly { readonly slip: LottoTicket; readonly paid: number; readonly caught: number }[]
}
export interface SettleReport {
  /** In the order of their numbers, like the draws. */
  readonly races: readonly SettledRace[]
  readonly draws: readonly SettledDraw[]
  /** Dollars paid back in all. */
  readonly back: number
}
/** The numbers of the race and the lotto draw whose result is being shown. */
export interface Watched {
  race?: number
  draw?: number
}

const sum = <Item>(items: readonly Item[], of: (item: Item) => number): number =>
  items.reduce((all, item) => roundTenth(all + of(item)), 0)

/** Returns the slips whose result is known, grouped by race or draw, in ascending order. */
function decided<Slip, Result>(
  slips: readonly Slip[],
  numberOf: (slip: Slip) => number,
  isDue: (n: number) => boolean,
  resultOf: (n: number) => Result | null,
): { n: number; result: Result; slips: Slip[] }[] {
  const numbers = [...new Set(slips.map(numberOf))].filter(isDue).sort((a, b) => a - b)
  return numbers.flatMap((n) => {
    const result = resultOf(n)
    return result === null ? [] : [{ n, result, slips: slips.filter((slip) => numberOf(slip) === n) }]
  })
}

/** Whether the horse that the player bet on has run. If not, the stake comes back. */
const hasRun = ({ horse, post }: RaceSlip, { race }: RaceRun): boolean =>
  horse === undefined || race.horses[post - 1]?.name === horse

/**
 * Pays the race bets and lotto tickets whose blocks are known, and removes them. `tipHeight` is the height of the
 * newest block. Slips on the race and the draw in `hold` stay open.
 */
export const settleSlips = (identity: string, tipHeight: number, hold: Watched = {}): SettleReport =>
  together(() => {
    const open = slipsOf(identity)
    const ran = decided(
      open.bets,
      ({ race }) => race,
      (n) => n <= tipHeight && n !== hold.race,
      raceRun,
    )
    const drawn = decided(
      open.tickets,
      ({ draw }) => draw,
      (n) => n <= tipHeight && n !== hold.draw,
      lottoBalls,
    )
    const races = ran.map(({ n, result, slips }): SettledRace => {
      const paidFor = (slip: RaceSlip) => (hasRun(slip, result) ? raceBetReturn(slip, result.order) : slip.amount)
      const bets = slips.map((slip) => ({ slip, paid: paidFor(slip) }))
      return { n, ran: result, bets, staked: sum(slips, ({ amount }) => amount), back: sum(bets, ({ paid }) => paid) }
    })
    const draws = drawn.map(({ n, result, slips }): SettledDraw => {
      const tickets = slips.map((slip) => ({
        slip,
        paid: lottoReturn(slip.picks, slip.price, result),
        caught: caughtCount(slip.picks, result),
      }))
      const staked = sum(slips, ({ price }) => price)
      return { n, balls: result, tickets, staked, back: sum(tickets, ({ paid }) => paid) }
    })
    const back = sum([...races, ...draws], (one) => one.back)
    if (races.length || draws.length) {
      const settled = new Set(
        [...races.flatMap(({ bets }) => bets), ...draws.flatMap(({ tickets }) => tickets)].map(({ slip }) => slip.id),
      )
      saveSlips(identity, {
        bets: open.bets.filter(({ id }) => !settled.has(id)),
        tickets: open.tickets.filter(({ id }) => !settled.has(id)),
      })
      addChips(identity, toChipUnits(back))
    }
    return { races, draws, back }
  })

/** A line for each bet: "$10 TO WIN ON #3 SEA ICE: PAYS $55". */
export const raceResultLines = ({ ran, bets }: Pick<SettledRace, 'ran' | 'bets'>): string[] =>
  bets.map(({ slip, paid }) => {
    const { amount, kind, post, horse } = slip
    const name = (horse ?? ran.race.horses[post - 1]?.name)?.toUpperCase()
    const result = hasRun(slip, ran) ? 'PAYS' : 'DID NOT RUN, BACK'
    return `${formatDollars(amount)} TO ${kind.toUpperCase()} ON #${post} ${name}: ${paid ? `${result} ${formatDollars(paid)}` : 'LOST'}`
  })

/** "Caught 5: $15!" */
export const ticketResult = (caught: number, paid: number): string =>
  `Caught ${caught}: ${paid > 0 ? `${formatDollars(paid)}!` : 'no win this time'}`

const raceNews = ({ n, ran, back }: SettledRace) => {
  const winner = ran.race.horses.find(({ post }) => post === ran.order[0])?.name
  const paid = back > 0 ? `Your bets paid ${formatDollars(back)}.` : 'Your bets lost.'
  return { back, text: `Race ${formatCount(n)}: ${winner} won. ${paid}` }
}
const drawNews = ({ n, tickets, back }: SettledDraw) => {
  const caught = tickets.map((ticket) => `${ticket.caught} of ${ticket.slip.picks.length}`).join(', ')
  const paid = back > 0 ? `It paid ${formatDollars(back)}.` : 'No win this time.'
  return { back, text: `Lotto draw ${formatCount(n)}: you caught ${caught}. ${paid}` }
}

/**
 * Returns the news for the player about settled slips, and how many dollars these paid back; null if there is no news.
 * The race and the draw in `quiet` are left out, because the player sees their results elsewhere.
 */
export function settledNews(
  { races, draws }: SettleReport,
  quiet: Watched = {},
): { text: string; back: number } | null {
  const news = [
    ...races.filter(({ n }) => n !== quiet.race).map(raceNews),
    ...draws.filter(({ n }) => n !== quiet.draw).map(drawNews),
  ]
  const [only, ...more] = news
  if (!only || !more.length) return only ?? null
  const back = sum(news, (one) => one.back)
  const total = back > 0 ? `${formatDollars(back)} back` : 'no wins'
  return { text: `${news.length} of your races and draws came in: ${total}.`, back }
}
