// Velmora Lotto: a ticket has one to ten numbers, and the next block draws the balls.
import { lottoBalls } from '../../chips/blocks.ts'
import { chainDownText, lastBlockText } from '../../chips/chain-tip.ts'
import { together } from '../../chips/kept.ts'
import { addLottoTicket, type LottoTicket, slipsOf, ticketForDraw } from '../../chips/slips.ts'
import type { Box, Pen } from '../../draw/base/pen.ts'
import { type ChipRack, layoutChipRack } from '../../draw/felt/chips.ts'
import { drawLottoBoard, drawLottoTicket, TICKET_WIDTH } from '../../draw/games/lotto.ts'
import type { DrawnSpot, PlayArea } from '../../draw/games/view.ts'
import type { BlockHeader, Button, House, Spot, View } from '../../game.ts'
import type { Limits } from '../../hand/chips.ts'
import { caughtCount, LOTTO_MAX_PICKS, LOTTO_PAYS, quickPicks } from '../../rules/lotto.ts'
import { formatCount, formatDollars } from '../../rules/money.ts'
import { drawRack, rackCounts, rackSpots } from '../../table/felt-table.ts'
import type { Draw, Newest } from './newest.ts'

const LIMITS: Limits = [1, 10]
const BALL_MS = 160
/** How long the last ball is shown before the draw counts as seen. */
const LAST_MS = 400
const QUICK = 6

/** A draw on the board. */
interface Board extends Draw {
  readonly isMine: boolean
  /** When the balls began to come, one by one; null if all of them are shown already. */
  readonly at: number | null
  /** The result of the player's own ticket once it is paid: in words, and in dollars less the price. */
  readonly msg: string
  readonly won: number
}

export class Lotto implements View {
  private readonly house: House
  private readonly newest: () => Newest | null
  /** Ascending. */
  private picks: readonly number[] = []
  /** What the next ticket costs if no chips are laid out for it, in dollars. */
  private price = 1
  /** The chips laid out for the next ticket, in dollars. */
  private stake = 0
  private board: Board | null = null
  /** The player's ticket for the next draw. */
  private held: LottoTicket | null = null
  /** Counts how often the player has left. */
  private visit = 0
  /** The visit during which a ticket is being bought; null if none is. */
  private buying: number | null = null
  /** How many balls have sounded. */
  private heard = 0
  private drawn: {
    readonly cells: readonly DrawnSpot<number>[]
    readonly rack: ChipRack
    readonly ticket: Box
  } | null = null

  constructor(house: House, newest: () => Newest | null) {
    this.house = house
    this.newest = newest
  }

  private get next(): number | null {
    const { tip } = this.house.chain
    return tip && tip.height + 1
  }

  private get isDrawing(): boolean {
    return this.board !== null && this.board.at !== null
  }

  private get isBuying(): boolean {
    return this.buying === this.visit
  }

  private get canPick(): boolean {
    return !this.isDrawing && !this.held && !this.isBuying
  }

  private refresh(): void {
    this.held = this.next === null ? null : ticketForDraw(this.house.identity, this.next)
  }

  enter(): void {
    this.refresh()
    const { held, picks } = this
    const last = this.newest()?.drawn?.draw
    const result = this.house.chain.lastLotto
    if (held) {
      this.mark(held)
      this.board = null
    } else if (last && result?.n === last.n) {
      this.mark(result)
      this.board = { ...result, isMine: true, at: null }
    } else if (last && !picks.length) this.board = { ...last, isMine: false, at: null, msg: '', won: 0 }
  }

  private mark({ picks, price }: { readonly picks: readonly number[]; readonly price: number }): void {
    this.picks = picks
    this.price = price
  }

  aside(): number {
    return this.stake
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    this.refresh()
    const out = this.follow(now)
    const { house, stake, price } = this
    const counts = rackCounts(house, LIMITS)
    const rack = layoutChipRack(area.w - TICKET_WIDTH, area.bottom, [...counts.keys()])
    const cells = drawLottoBoard(pen, { ...area, bottom: rack.box.y - 3 }, this.picture(out))
    drawRack(pen, house, rack, counts)
    const ticket = drawLottoTicket(pen, rack.box, stake, stake || this.canPick ? formatDollars(stake || price) : '')
    this.drawn = { cells, rack, ticket }
  }

  /** Returns the balls that are out by now, and plays the sounds of the new ones. */
  private follow(now: number): readonly number[] {
    const { board, picks, house } = this
    if (!board || board.at === null) return board?.balls ?? []
    const out = board.balls.slice(0, Math.floor((now - board.at) / BALL_MS))
    for (const ball of out.slice(this.heard)) house.sound(board.isMine && picks.includes(ball) ? 'chip' : 'tick')
    this.heard = out.length
    if (now - board.at > BALL_MS * board.balls.length + LAST_MS) this.seen(board)
    return out
  }

  private picture(balls: readonly number[]) {
    const { picks, board, house, isDrawing, stake } = this
    const isMine = board?.isMine ?? false
    const caught = caughtCount(picks, balls)
    const price = stake || this.price
    const pays = Object.entries(LOTTO_PAYS[picks.length] ?? {}).map(([count, dollars]) => ({
      caught: Number(count),
      pays: formatDollars(dollars * price),
    }))
    return {
      status: this.status(),
      picks,
      balls,
      isMine,
      isDrawing,
      price: formatDollars(price),
      pays: pays.reverse(),
      lit: isMine && !isDrawing ? caught : null,
      said: this.said(caught, lastBlockText(house.chain.tip)),
      won: isMine && (board?.won ?? 0) > 0,
    }
  }

  private status(): string {
    const { board, next, held, picks, house } = this
    if (board && this.isDrawing) return `Draw ${formatCount(board.n)}: drawing`
    if (held) return `Your ticket is in draw ${formatCount(held.draw)}`
    if (!next) return house.chain.failing ? "Can't reach the chain. Trying again" : 'Waiting for the chain'
    if (!board) return `Pick 1 to 10 numbers. ${picks.length} picked`
    const draw = `Draw ${formatCount(board.n)}`
    return board.isMine ? `${draw}: your ticket` : `${draw}. Pick 1 to 10 for the next`
  }

  private said(caught: number, ago: string): readonly string[] {
    const { board, held, next, picks } = this
    if (board?.isMine) return [board.msg, `Caught ${caught} of ${picks.length}`]
    if (this.isDrawing) return []
    if (held) return ['It draws at the next block', ago]
    return next ? [`Next draw ${formatCount(next)}: at the next block`, ago] : []
  }

  spots(): readonly Spot[] {
    if (!this.drawn) return []
    const { cells, rack, ticket } = this.drawn
    return [
      {
        ...ticket,
        id: 'ticket',
        on: this.stake,
        place: (dollars) => this.lay(dollars),
        take: () => this.lift(),
      },
      ...rackSpots(this.house, rack),
      ...cells.map(({ what, ...box }): Spot => ({ ...box, id: String(what), press: () => this.toggle(what) })),
    ]
  }

  private lay(dollars: number): number {
    const { house, stake } = this
    if (!this.canPick) return 0
    const [, most] = LIMITS
    const taken = Math.min(dollars, most - stake)
    if (taken < dollars) house.tell(`A ticket is ${formatDollars(most)} at most.`)
    if (taken <= 0) return 0
    this.stake = stake + taken
    this.price = this.stake
    house.sound('chip')
    return taken
  }

  private lift(): number {
    const { stake } = this
    if (!this.canPick) return 0
    this.stake = 0
    return stake
  }

  private toggle(number: number): void {
    const { picks, house } = this
    if (!this.canPick) return
    this.board = null
    const others = picks.filter((pick) => pick !== number)
    if (others.length === LOTTO_MAX_PICKS) {
      house.tell('Ten numbers at most.')
      return
    }
    this.choose(others.length < picks.length ? others : [...picks, number].sort((a, b) => a - b))
  }

  private choose(picks: readonly number[]): void {
    this.board = null
    this.picks = picks
    this.house.sound('tick')
  }

  private async buy(): Promise<void> {
    const { house, picks, stake, visit } = this
    if (!this.canPick) return
    if (!picks.length) {
      house.tell('Pick one to ten numbers, or take a quick pick.')
      return
    }
    const price = stake || this.price
    if (!stake && house.available() < price) {
      const chips = formatDollars(Math.floor(house.available()))
      house.tell(`A ${formatDollars(price)} ticket: you have ${chips} in chips.`)
      return
    }
    this.buying = visit
    const tip = await house.chain.fresh().finally(() => {
      if (this.buying === visit) this.buying = null
    })
    if (visit !== this.visit) return
    this.refresh()
    if (!tip) house.tell(chainDownText('The lotto draws'))
    // If a drawing has begun in the meantime, buy nothing: the player watches the drawing first.
    else if (this.canPick) this.write({ draw: tip.height + 1, picks: [...picks], price })
  }

  /** Takes the price from the player and writes the ticket in one step. */
  private write(ticket: Pick<LottoTicket, 'draw' | 'picks' | 'price'>): void {
    const { house } = this
    const { identity } = house
    const isTaken = together(() => {
      // Check again for a ticket, because another tab may just have bought one. Each draw takes only one.
      if (ticketForDraw(identity, ticket.draw) || !house.take(ticket.price)) return false
      addLottoTicket(identity, ticket)
      return true
    })
    if (!isTaken) return
    this.board = null
    this.stake = 0
    this.mark(ticket)
    this.refresh()
    house.sound('chip')
  }

  /**
   * Shows the draw for the player's oldest ticket whose block is known. Without such a ticket, shows the new block's
   * draw, unless the player has marked numbers. Does nothing while the balls of another draw are coming.
   */
  block({ height }: BlockHeader): void {
    if (this.isDrawing) return
    const { house } = this
    const due = slipsOf(house.identity)
      .tickets.filter(({ draw }) => draw <= height && lottoBalls(draw))
      .sort((a, b) => a.draw - b.draw)[0]
    const n = due?.draw ?? height
    const balls = lottoBalls(n)
    if (!balls || (!due && this.picks.length)) return
    if (due) {
      this.mark(due)
      house.chain.watched.draw = n
    }
    this.board = { n, balls, isMine: due !== undefined, at: house.now(), msg: '', won: 0 }
    this.heard = 0
    house.sound('doors')
  }

  /** Call this when all balls have been seen: it pays the player's ticket. */
  private seen(board: Board): void {
    const { house } = this
    const { chain } = house
    this.board = { ...board, at: null }
    if (!board.isMine) return
    chain.watched.draw = undefined
    const isPaid = chain.settle({ draw: board.n })?.draws.some(({ n }) => n === board.n)
    const result = chain.lastLotto
    if (!isPaid || result?.n !== board.n) return
    const { msg, won, price, balls } = result
    // Another block may have replaced the one that was shown.
    this.board = { ...board, balls, at: null, msg, won }
    house.sound(won > 0 ? 'win' : won > -price ? 'chip' : 'lose')
    house.won(won, 'Velmora Lotto')
  }

  buttons(): readonly Button[] {
    const { canPick, held, stake, price, picks, house, next, isBuying } = this
    const off = !canPick
    const clear = () => {
      this.picks = []
      this.board = null
      this.stake = 0
    }
    // This button is alone, because with the others it would need a second row on a phone.
    if (held) return [{ label: `In draw ${formatCount(held.draw)}`, kind: 'main', off: true, press: () => {} }]
    const quick = () => this.choose(quickPicks(picks.length || QUICK, house.below))
    return [
      { label: 'Quick pick', off, press: quick },
      { label: 'Clear', kind: 'quiet', off: off || !(picks.length || stake || this.board), press: clear },
      {
        label: isBuying ? 'Buying…' : `Play ${formatDollars(stake || price)}`,
        kind: 'main',
        off: off || !next,
        press: () => void this.buy(),
      },
    ]
  }

  /** If the player's draw is still being shown, the ticket is paid now, and the casino says what it won. */
  leave(): void {
    const { board, isDrawing, isBuying, house } = this
    if (isBuying) house.tell('You left before your ticket was bought, so it cost nothing.')
    this.visit++
    this.stake = 0
    if (!board || !isDrawing) return
    this.board = null
    if (!board.isMine) return
    house.chain.watched.draw = undefined
    house.chain.settle()
  }
}
