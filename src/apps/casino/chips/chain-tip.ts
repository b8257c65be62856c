// Follows the newest block of the chain while the casino is open. Blocks decide when each race and lotto draw takes
// place, and how it ends.
import { pause, unixNow } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { BlockHeader, Chain, House } from '../game.ts'
import { formatCount, formatDollars } from '../rules/money.ts'
import type { SoundName } from '../sound/effects.ts'
import { cachedHeader, fetchBlockHeader, fetchRecentHeaders } from './blocks.ts'
import { raceResultLines, type SettleReport, settledNews, settleSlips, ticketResult, type Watched } from './settle.ts'
import { blocksNeeded, slipsOf } from './slips.ts'

const LONG_AGO = -1_000_000_000
const EVERY_MS = 30_000
const WATCHED_MS = 15_000
const FAILING_MS = 20_000
/** When a player bets, the newest block is read again if the last reading is older than this. */
const TIP_FRESH_MS = 8000
const TIP_GOOD_MS = 10_000
/**
 * How many missing blocks one poll asks for at most. A player who comes back after weeks catches up over a few minutes.
 */
const BLOCKS_A_POLL = 6

/** The lotto ticket that was settled most recently. */
interface LottoResult {
  readonly n: number
  readonly balls: readonly number[]
  readonly picks: readonly number[]
  readonly price: number
  /** Dollars won, less the ticket's price. */
  readonly won: number
  readonly msg: string
}

export interface ChainTip extends Chain {
  /**
   * Reads the newest block, and some of the blocks that decide the player's slips (race bets and lotto tickets). Then
   * settles the slips that are decided. If a poll is already running, waits for that one instead.
   */
  poll(): Promise<void>
  /** Whether it is time for the next poll. `watched` says whether the player is at a game that blocks decide. */
  isDue(watched: boolean): boolean
  /**
   * Pays the slips that are decided, and tells the player about all of them except those in `quiet`. Returns null if
   * the newest block or the player is not known yet.
   */
  settle(quiet?: Watched): SettleReport | null
  /**
   * The numbers of the race and the lotto draw whose result is being shown. When the show ends, remove the number and
   * call `settle`. Until then, slips on that race or draw are not paid.
   */
  readonly watched: Watched
  /** Results of the races settled since the casino opened, by the number of the race. */
  readonly raceMemos: ReadonlyMap<number, { readonly lines: readonly string[]; readonly back: number }>
  readonly lastLotto: LottoResult | null
}

interface TipPorts extends Pick<House, 'now' | 'tell' | 'shout'> {
  sound(name: SoundName): void
  /** Whose slips are settled; null until that is known. */
  identity(): string | null
  /** Called when a higher block has come in, but not for the first block that is read. */
  arrived(tip: BlockHeader): void
}

export function openChainTip(ports: TipPorts): ChainTip {
  let tip: BlockHeader | null = null
  let since = LONG_AGO
  let polledAt = LONG_AGO
  let triedAt = LONG_AGO
  let failing = false
  let running: Promise<void> | null = null
  let lastLotto: LottoResult | null = null
  const watched: Watched = {}
  const raceMemos = new Map<number, { lines: string[]; back: number }>()
  /**
   * Blocks that could not be read, in the order in which they were last tried. They are asked for again after all other
   * missing blocks.
   */
  const missed = new Set<number>()

  const arrive = (header: BlockHeader) => {
    const old = tip
    if (old && (header.height < old.height || header.hash === old.hash)) return
    tip = header
    // The first block that is read doesn't count as new, and neither does one that replaces another at the same height.
    const isNew = old !== null && header.height > old.height
    since = isNew ? ports.now() : LONG_AGO
    if (!isNew) return
    ports.sound('tick')
    ports.arrived(header)
  }

  const readTip = async () => {
    try {
      const [newest] = await fetchRecentHeaders()
      polledAt = ports.now()
      failing = false
      arrive(newest)
    } catch {
      failing = true
    }
  }

  const readNeeded = async () => {
    const identity = ports.identity()
    if (!tip || identity === null) return
    const needed = blocksNeeded(slipsOf(identity), tip.height).filter((height) => !cachedHeader(height))
    const due = [
      ...needed.filter((height) => !missed.has(height)),
      ...[...missed].filter((one) => needed.includes(one)),
    ]
    for (const height of due.slice(0, BLOCKS_A_POLL)) {
      missed.delete(height)
      try {
        await fetchBlockHeader(height)
        await pause(1000 / hosts.explorerRate)
      } catch (error) {
        missed.add(height)
        // If the explorer is busy or can't be reached, the other blocks would not come either.
        if (codeOf(error) !== 'not-found') return
      }
    }
  }

  const settle = (quiet: Watched = {}): SettleReport | null => {
    const identity = ports.identity()
    if (!tip || identity === null) return null
    const report = settleSlips(identity, tip.height, watched)
    if (!report.races.length && !report.draws.length) return report
    for (const race of report.races) raceMemos.set(race.n, { lines: raceResultLines(race), back: race.back })
    for (const { n, balls, tickets } of report.draws)
      for (const { slip, paid, caught } of tickets) {
        const { picks, price } = slip
        lastLotto = { n, balls, picks, price, won: paid - price, msg: ticketResult(caught, paid) }
      }
    const news = settledNews(report, quiet)
    if (news) ports.tell(news.text)
    if (news && news.back > 0) ports.sound('win')
    if (news && news.back >= 500) ports.shout(`Cashed ${formatDollars(news.back)} at the race book and the lotto!`)
    return report
  }

  const poll = () => {
    running ??= (async () => {
      triedAt = ports.now()
      try {
        await readTip()
        await readNeeded()
        settle()
      } finally {
        running = null
      }
    })()
    return running
  }

  return {
    get tip() {
      return tip
    },
    get since() {
      return since
    },
    get failing() {
      return failing
    },
    get lastLotto() {
      return lastLotto
    },
    watched,
    raceMemos,
    settle,
    poll,
    isDue: (isWatched) =>
      !running && ports.now() - triedAt >= (failing ? FAILING_MS : isWatched ? WATCHED_MS : EVERY_MS),
    async fresh() {
      if (ports.now() - polledAt > TIP_FRESH_MS) await poll()
      return ports.now() - polledAt <= TIP_GOOD_MS ? tip : null
    },
  }
}

/** "The races run on the chain's blocks, …" */
export const chainDownText = (what: string): string =>
  `${what} run on the chain's blocks, and the chain can't be reached just now. Try again in a moment.`

/** "LAST BLOCK 4 MIN AGO"; empty if there is no block, or if its time is not known. */
export function lastBlockText(tip: BlockHeader | null): string {
  if (!tip?.time) return ''
  const minutes = Math.floor(Math.max(0, unixNow() - tip.time) / 60)
  return minutes ? `LAST BLOCK ${formatCount(minutes)} MIN AGO` : 'LAST BLOCK UNDER A MINUTE AGO'
}
