// The race book: bets on the race that the next block decides. A player who is here when the block comes sees the
// horses run.
import { raceRun } from '../../chips/blocks.ts'
import { chainDownText, lastBlockText } from '../../chips/chain-tip.ts'
import { together } from '../../chips/kept.ts'
import { raceResultLines } from '../../chips/settle.ts'
import { addRaceBet, betsOnRace } from '../../chips/slips.ts'
import type { Pen } from '../../draw/base/pen.ts'
import { type ChipRack, layoutChipRack } from '../../draw/felt/chips.ts'
import { drawRaceRun } from '../../draw/games/race.ts'
import { drawRaceCard, drawRaceResults, drawRaceWait } from '../../draw/games/race-book.ts'
import type { DrawnSpot, PlayArea } from '../../draw/games/view.ts'
import { atlasFrameBox } from '../../draw/people/hands.ts'
import type { Button, House, Spot, View } from '../../game.ts'
import type { Limits } from '../../hand/chips.ts'
import { formatCount, formatDollars } from '../../rules/money.ts'
import { oddsOfKind, oddsText, type RaceField, type RaceKind, type RaceRun, raceProgress } from '../../rules/races.ts'
import { type Bets, totalOf } from '../../table/bet-table.ts'
import { drawRack, rackCounts, rackSpots } from '../../table/felt-table.ts'
import type { Newest } from './newest.ts'

const LIMITS: Limits = [2, 100]
const GALLOP_SECONDS = 0.45
/** A race is over when every horse has come this far (1 is the finishing line), or after this many seconds. */
const PAST = 1.02
const MOST_SECONDS = 30
const TICKET_MS = 1100
const KINDS = ['win', 'place', 'show'] as const
const NO_BETS = [{ text: 'Chips on a price to bet', isPlaced: false }]

/** Returns how far the horse from each post has run; 1 is the finishing line. */
export const runShares = ({ race, plan }: RaceRun, seconds: number): readonly number[] =>
  race.horses.map(({ post }) => raceProgress(plan.get(post) ?? { finish: 20, style: 0 }, seconds))

/** Chips that the player has laid on prices, but not placed as bets yet. They still belong to the player. */
interface Pending {
  readonly race: RaceField
  /** By post and kind: "3:win". */
  readonly bets: Bets<string>
}

interface Results {
  readonly lines: readonly string[]
  /** How many dollars the player gets back. */
  readonly back: number
}

interface Shown {
  readonly run: RaceRun
  readonly at: number
  readonly isReplay: boolean
  /** Null while the horses run. */
  readonly results: Results | null
}

const betOf = (key: string): { post: number; kind: RaceKind } => {
  const [post, kind] = key.split(':')
  return { post: Number(post), kind: KINDS.find((one) => one === kind) ?? 'win' }
}

export class RaceBook implements View {
  private readonly house: House
  private readonly newest: () => Newest | null
  /** The race that is being shown, running or with its results; null if there is none. */
  private shown: Shown | null = null
  private pending: Pending | null = null
  /** The bets that are being placed. They count only once the chain has answered. */
  private placing: Pending | null = null
  /** The race that took bets at the latest frame; null if no block was known. */
  private open: RaceField | null = null
  private gallopedAt = 0
  private drawn: { readonly prices: readonly DrawnSpot<string>[]; readonly rack: ChipRack } | null = null
  private area: PlayArea | null = null

  constructor(house: House, newest: () => Newest | null) {
    this.house = house
    this.newest = newest
  }

  enter(): void {
    this.shown = null
  }

  private get isPlacing(): boolean {
    return this.pending !== null && this.pending === this.placing
  }

  aside(): number {
    return this.pending ? totalOf(this.pending.bets) : 0
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { shown, house } = this
    this.area = area
    this.drawn = null
    this.open = this.newest()?.open ?? null
    this.dropLate()
    if (shown?.results) this.drawResults(pen, area, shown, shown.results, now)
    else if (shown) this.drawRun(pen, area, shown, (now - shown.at) / 1000)
    else if (this.open) this.drawCard(pen, area, this.open)
    else drawRaceWait(pen, area, house.chain.failing, now)
  }

  private drawRun(pen: Pen, area: PlayArea, { run, isReplay }: Shown, seconds: number): void {
    if (seconds - this.gallopedAt > GALLOP_SECONDS) {
      this.gallopedAt = seconds
      this.house.sound('gallop')
    }
    const shares = runShares(run, seconds)
    const lead = Math.max(...shares)
    const leader = run.race.horses[shares.indexOf(lead)]?.name
    let caption = `${leader} at the line!`
    if (seconds < 2) caption = isReplay ? `Race ${formatCount(run.n)} again` : "And they're off!"
    else if (lead < 0.55) caption = `${leader} leads`
    else if (lead < 0.95) caption = `Into the stretch: ${leader}`
    drawRaceRun(pen, area, shares, seconds, caption)
    if (shares.every((share) => share >= PAST) || seconds > MOST_SECONDS) this.finish()
  }

  private drawResults(pen: Pen, area: PlayArea, { run }: Shown, { lines, back }: Results, now: number): void {
    const first = run.order.slice(0, 3).flatMap((post) => run.race.horses.filter((horse) => horse.post === post))
    let sum = lines.length ? 'No luck this race' : 'No bets on this one'
    if (back > 0) sum = `You collect ${formatDollars(back)}`
    drawRaceResults(pen, area, { n: formatCount(run.n), first, lines, sum, won: back > 0 }, now)
  }

  private drawCard(pen: Pen, area: PlayArea, race: RaceField): void {
    const { house, pending } = this
    const counts = rackCounts(house, LIMITS)
    const rack = layoutChipRack(area.w, area.bottom, [...counts.keys()])
    const bets: Bets<string> = pending?.bets ?? new Map()
    const waiting = [...bets].map(([key, dollars]) => {
      const { post, kind } = betOf(key)
      const horse = race.horses[post - 1]
      const odds = horse ? oddsText(oddsOfKind(horse, kind)) : ''
      return { text: `${formatDollars(dollars)} ${kind} #${post} at ${odds}, not placed`, isPlaced: false }
    })
    const placed = betsOnRace(house.identity, race.id).map(({ amount, kind, post, odds }) => ({
      text: `${formatDollars(amount)} ${kind} #${post} ${race.horses[post - 1]?.name} at ${oddsText(odds)}`,
      isPlaced: true,
    }))
    const card = {
      head: `Race ${formatCount(race.id)} · off at the next block`,
      horses: race.horses.map(({ name, win, placeOdds, showOdds }) => ({
        name,
        odds: [oddsText(win), oddsText(placeOdds), oddsText(showOdds)] as const,
      })),
      pending: bets,
      lines: waiting.length || placed.length ? [...waiting, ...placed] : NO_BETS,
      lastBlock: lastBlockText(house.chain.tip),
    }
    const prices = drawRaceCard(pen, { ...area, bottom: rack.box.y - 3 }, card)
    drawRack(pen, house, rack, counts)
    this.drawn = { prices, rack }
  }

  spots(): readonly Spot[] {
    if (!this.drawn) return []
    const { prices, rack } = this.drawn
    return [
      ...prices.map(
        ({ what, x, y, w, h }): Spot => ({
          // Make the places touch each other, because on a small phone a thumb would often hit the gap between two
          // prices.
          x: x - 1,
          y: y - 1,
          w: w + 2,
          h: h + 2,
          id: what,
          on: this.pending?.bets.get(what) ?? 0,
          place: (dollars) => this.lay(what, dollars),
          take: () => this.lift(what),
        }),
      ),
      ...rackSpots(this.house, rack),
    ]
  }

  private lay(key: string, dollars: number): number {
    const { open, house, pending } = this
    if (this.shown || !open || this.isPlacing) return 0
    const [, most] = LIMITS
    const on = pending?.bets.get(key) ?? 0
    const taken = Math.min(dollars, most - on)
    if (taken < dollars) house.tell(`A bet is ${formatDollars(most)} at most.`)
    if (taken <= 0) return 0
    this.pending = { race: open, bets: new Map(pending?.bets).set(key, on + taken) }
    house.sound('chip')
    return taken
  }

  private lift(key: string): number {
    const { pending } = this
    const on = pending?.bets.get(key) ?? 0
    if (!pending || !on || this.isPlacing) return 0
    const bets = new Map([...pending.bets].filter(([one]) => one !== key))
    this.pending = bets.size ? { ...pending, bets } : null
    return on
  }

  /** Gives the player's chips back if a new block has closed their race or changed its horses. */
  private dropLate(): void {
    const { pending, open } = this
    if (!pending || this.isPlacing || pending.race === open) return
    this.pending = null
    const n = formatCount(pending.race.id)
    const why = pending.race.id === open?.id ? `Race ${n} has different horses now.` : `Race ${n} went off.`
    this.house.tell(`${why} Your chips are back in your rack.`)
  }

  private async place(): Promise<void> {
    const { house, pending } = this
    if (!pending || this.shown || this.isPlacing) return
    const [least] = LIMITS
    if ([...pending.bets.values()].some((dollars) => dollars < least)) {
      house.tell(`Each bet is ${formatDollars(least)} at least.`)
      return
    }
    this.placing = pending
    const tip = await house.chain.fresh().finally(() => {
      if (this.placing === pending) this.placing = null
    })
    // If the player has left in the meantime, they have their chips back already.
    if (this.pending !== pending) return
    if (!tip) house.tell(chainDownText('The races'))
    else if (this.shown || this.newest()?.open !== pending.race) {
      this.pending = null
      const old = formatCount(pending.race.id)
      const next = formatCount(tip.height + 1)
      house.tell(`Race ${old} is off. Bets go on race ${next} now; your chips are back in your rack.`)
    } else this.write(pending)
  }

  /** Takes the chips from the player and writes the slips in one step. */
  private write({ race, bets }: Pending): void {
    const { house, area } = this
    const isTaken = together(() => {
      if (!house.take(totalOf(bets))) return false
      for (const [key, amount] of bets) {
        const bet = betOf(key)
        const horse = race.horses[bet.post - 1]
        if (!horse) continue
        const odds = oddsOfKind(horse, bet.kind)
        addRaceBet(house.identity, { race: race.id, ...bet, horse: horse.name, amount, odds })
      }
      return true
    })
    if (!isTaken) return
    this.pending = null
    const { w, h } = atlasFrameBox('ticket')
    if (area) house.hand.show('ticket', area.w - w - 6, area.bottom - h - 2, TICKET_MS)
    house.sound('chip')
  }

  /**
   * Shows the race that was open, unless the player is still looking at another one. Its bets are paid once the player
   * has seen it.
   */
  block(): void {
    const run = !this.shown && this.open && raceRun(this.open.id)
    if (!run) return
    this.house.chain.watched.race = run.n
    this.start(run, false)
  }

  private start(run: RaceRun, isReplay: boolean): void {
    this.shown = { run, at: this.house.now(), isReplay, results: null }
    this.gallopedAt = 0
    this.house.sound('fanfare')
  }

  private finish(): void {
    const { shown, house } = this
    if (!shown) return
    const { chain } = house
    const { n } = shown.run
    if (!shown.isReplay) chain.watched.race = undefined
    const settled = chain.settle({ race: n })?.races.find((race) => race.n === n)
    const results = settled ? { lines: raceResultLines(settled), back: settled.back } : chain.raceMemos.get(n)
    // Another block may have replaced the one that was shown.
    this.shown = { ...shown, run: settled?.ran ?? shown.run, results: results ?? { lines: [], back: 0 } }
    house.sound('crowd')
    if (!settled?.back) return
    house.sound('win')
    house.won(settled.back)
    if (settled.back >= 500) house.shout(`Cashed ${formatDollars(settled.back)} on race ${formatCount(n)}!`)
  }

  buttons(): readonly Button[] {
    const { shown, open, pending, isPlacing, house } = this
    if (shown?.results) return [{ label: 'Next race', kind: 'main', press: () => this.enter() }]
    if (shown || !open) return []
    const last = this.newest()?.ran
    const clear = () => {
      house.hand.empty()
      this.pending = null
    }
    // All keys must fit into one row on a phone, because a second row would move the prices away from under the thumb.
    if (!pending) return last ? [{ label: 'Watch the last race', press: () => this.start(last.run, true) }] : []
    const sum = formatDollars(this.aside())
    return [
      { label: 'Clear', kind: 'quiet', off: isPlacing, press: clear },
      {
        label: isPlacing ? 'Placing…' : `Place bets ${sum}`,
        kind: 'main',
        off: isPlacing,
        press: () => void this.place(),
      },
    ]
  }

  /** If the horses are still running, the bets are paid now, and the casino says what they gave back. */
  leave(): void {
    const { shown, house, isPlacing } = this
    this.pending = null
    this.shown = null
    if (isPlacing) house.tell('You left before your bets were placed. Your chips are back in your rack.')
    if (!shown || shown.results || shown.isReplay) return
    house.chain.watched.race = undefined
    house.chain.settle()
  }
}
