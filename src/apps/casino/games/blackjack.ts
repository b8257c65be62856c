// Blackjack alone against the house's dealer. Its rules are in rules/blackjack.ts.
import type { Pen } from '../draw/base/pen.ts'
import { type BlackjackPicture, drawBlackjackTable } from '../draw/games/blackjack.ts'
import type { HalfMoon } from '../draw/games/half-moon.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button, Game, House, Spot, View } from '../game.ts'
import type { Limits } from '../hand/chips.ts'
import {
  type BlackjackAction,
  type BlackjackHand,
  type BlackjackTable,
  blackjackChoices,
  currentHand,
  dealBlackjack,
  doubleHand,
  handTotal,
  hitHand,
  newBlackjackTable,
  returnsIfLeft,
  splitHand,
  standHand,
  standToEnd,
  totalBets,
  totalReturns,
} from '../rules/blackjack.ts'
import { formatDollars } from '../rules/money.ts'
import { dealerSays, handResult, showDealer, TURN_MS } from '../table/dealer.ts'
import { drawRack, rackCounts, rackSpots } from '../table/felt-table.ts'

/**
 * The words under a hand, such as "SOFT 17" or "23 BUST". A total of 21 is not called soft.
 */
function totalOf({ cards }: BlackjackHand, outcome: string | undefined): string {
  const { total, soft } = handTotal(cards)
  return `${soft && total < 21 ? 'SOFT ' : ''}${total}${outcome ? ` ${outcome.toUpperCase()}` : ''}`
}

export const blackjack: Game = (house) => {
  const table = new SoloTable(house)
  return { views: { blackjack: table }, owed: () => ({ dollars: table.owed }) }
}

/**
 * A hand goes through three phases: `betting`, `playing` and `over`. Moves go through `played`,
 * which stores the new table and what is owed. Once a hand is over, `turn` shows the dealer's
 * cards one by one from `draw`, and `pay` follows the last. Anything that ends the show early
 * calls `finish` first, so that the player gets their money.
 */
class SoloTable implements View {
  /** How many dollars the player would get if they left now. */
  owed = 0
  private readonly house: House
  /**
   * Also holds the shoe's state between hands, so `deal` passes it on, and `enter` begins with a
   * new one.
   */
  private table: BlackjackTable
  private limits: Limits = [5, 500]
  /** Dollars that are laid out in the circle. The table takes them only at the deal. */
  private bet = 0
  private last = 0
  /** How many of the dealer's cards have been turned, and when the wait for the next one began. */
  private shown = 0
  private turnedAt = 0
  private layout: HalfMoon | null = null

  constructor(house: House) {
    this.house = house
    this.table = newBlackjackTable(house.below)
  }

  enter({ use }: FloorThing): void {
    this.table = newBlackjackTable(this.house.below)
    this.limits = use?.limits ?? [5, 500]
    this.bet = 0
    this.layout = null
  }

  private get isPlaying(): boolean {
    return this.table.phase === 'playing'
  }
  /** Whether the hand is over and the dealer has turned all cards. */
  private get isShown(): boolean {
    // A hand that is over but not yet shown in full is also not yet paid. `finish` and `turn` rely
    // on this.
    return this.table.phase === 'over' && this.shown >= this.table.dealer.length
  }

  /** Call this after the deal and after each move. It pays nothing yet, because the dealer turns the cards first. */
  private played(table: BlackjackTable): void {
    this.table = table
    // For a finished hand this is the full payment. During play it is what leaving now would
    // bring, so it has to be worked out again after each move.
    this.owed = table.phase === 'over' ? totalReturns(table) : returnsIfLeft(table, this.house.below)
    // One of the dealer's cards is face up from the start, so the turning begins with the second.
    this.shown = 1
    this.turnedAt = this.house.now()
  }

  private turn(now: number): void {
    // `draw` calls this for every picture, but it turns at most one card per `TURN_MS`. With three
    // cards, the payment comes after two waits.
    if (this.table.phase !== 'over' || this.isShown || now - this.turnedAt < TURN_MS) return
    this.shown++
    this.turnedAt = now
    this.house.sound('card')
    // `isShown` is worked out afresh here, with the card that was just turned.
    if (this.isShown) this.pay()
  }

  private pay(): void {
    const { house, table } = this
    // The gain or loss over all hands, after a split too. The stakes were taken earlier, so `give`
    // pays the full returns, while `net` decides the sound and the shout.
    const net = totalReturns(table) - totalBets(table)
    // Marks all cards as turned, which also keeps the hand from being paid a second time.
    this.shown = table.dealer.length
    house.give(this.owed)
    this.owed = 0
    house.sound(net > 0 ? 'win' : net < 0 ? 'lose' : 'chip')
    house.won(net)
    if (net >= 500) house.shout(`Up ${formatDollars(net)} on that hand of blackjack!`)
  }

  /** If the end of a hand is still being shown, pays it at once. */
  private finish(): void {
    if (this.table.phase === 'over' && !this.isShown) this.pay()
  }

  private clear(): void {
    // Has to come before the phase changes, because `finish` only pays while the phase is `over`.
    this.finish()
    this.table.phase = 'betting'
    this.bet = 0
  }

  /**
   * Returns how many dollars the circle accepts. With $480 laid and a limit of $500, a $100 chip
   * gets 20 as its answer.
   */
  private place(dollars: number): number {
    if (this.isPlaying) return 0
    // The first chip after a hand clears the old bet from the circle. Otherwise it would count
    // towards the limit.
    if (this.table.phase === 'over') this.clear()
    const [, most] = this.limits
    const taken = Math.min(dollars, most - this.bet)
    if (taken < dollars) this.house.tell(`This table takes ${formatDollars(most)} at most.`)
    if (taken > 0) this.house.sound('chip')
    this.bet += taken
    return taken
  }

  private takeBack(): number {
    // After a hand, the circle only shows the last bet. The player can't pick up more than they still have.
    const left = this.table.phase === 'over' ? Math.floor(this.house.available()) : this.bet
    // During a hand, the stake belongs to the table and nothing can be picked up.
    const given = this.isPlaying ? 0 : Math.min(this.bet, left)
    // If nothing is given, the circle and the cards stay as they are.
    if (given) this.clear()
    return given
  }

  private deal(stake: number): void {
    const { house } = this
    const [least] = this.limits
    // Pays the previous hand before the new stake is taken, so its winnings can be used for this
    // one.
    this.finish()
    if (stake < least) house.tell(`This table's least bet is ${formatDollars(least)}.`)
    else if (house.take(stake)) {
      // The stake stays in the circle after the hand, so the Deal key can play the same bet again.
      this.bet = stake
      this.last = stake
      house.sound('card')
      this.played(dealBlackjack(this.table, stake, house.below))
    }
  }

  private act(action: BlackjackAction): void {
    const { house, table } = this
    const { below } = house
    // Doubling and splitting each cost as much again as the bet on the present hand.
    const stake = currentHand(table)?.bet ?? 0
    const isMore = action === 'double' || action === 'split'
    // The order matters: the move is checked first, so a move that isn't allowed takes no money.
    // If the house can't take the stake, nothing happens.
    if (!blackjackChoices(table)[action] || (isMore && !house.take(stake))) return
    if (this.layout) showDealer(house, this.layout.circle, action, stake)
    if (action === 'hit') this.played(hitHand(table, below))
    else if (action === 'stand') this.played(standHand(table, below))
    else this.played((action === 'double' ? doubleHand : splitHand)(table, below).table)
    if (isMore) house.sound('chip')
    if (action !== 'stand') house.sound('card')
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    // Comes before the picture is put together, so that a card turned now is seen at once.
    this.turn(now)
    const picture = this.picture()
    // The layout is kept, because `spots` and `act` need to know where the circle was drawn.
    this.layout = drawBlackjackTable(pen, area, picture)
    drawRack(pen, this.house, this.layout.rack, picture.counts)
  }

  private picture(): BlackjackPicture {
    const { table, limits, house } = this
    const { phase, dealer, hands } = table
    const isOver = phase === 'over'
    const net = totalReturns(table) - totalBets(table)
    // How many of the dealer's cards are face up. At least two cards are laid out, the unturned
    // ones face down. With three cards and one turned, the picture has one open and one hidden,
    // and the third appears only when it is turned.
    const open = isOver ? this.shown : 1
    return {
      dealer: phase === 'betting' ? [] : dealer.slice(0, Math.max(2, open)).map((card, i) => (i < open ? card : null)),
      dealerSays: phase === 'betting' || (isOver && !this.isShown) ? '' : dealerSays(dealer, isOver),
      hands: (phase === 'betting' ? [] : hands).map((hand) => {
        // A bust shows at once, everything else when the dealer has played.
        const outcome = hand.outcome === 'bust' || this.isShown ? hand.outcome : undefined
        const lost = outcome === 'bust' || outcome === 'lose'
        return { cards: hand.cards, total: totalOf(hand, outcome), lost, bet: hand.bet }
      }),
      ...(this.isPlaying && { at: table.at }),
      ...(this.isShown && { msg: handResult(hands, net), won: net > 0 }),
      bet: this.bet,
      sub: `Bets ${formatDollars(limits[0])} to ${formatDollars(limits[1])}`,
      counts: rackCounts(house, limits),
    }
  }

  spots(): readonly Spot[] {
    if (!this.layout) return []
    const { circle, rack } = this.layout
    const bet = {
      x: circle.cx - 20,
      y: circle.cy - 14,
      w: 40,
      h: 22,
      on: this.isPlaying ? 0 : this.bet,
      // The arrow functions keep `this`, since the methods are called from outside the class.
      place: (dollars: number) => this.place(dollars),
      take: () => this.takeBack(),
    }
    return [bet, ...rackSpots(this.house, rack)]
  }

  buttons(): readonly Button[] {
    const { table, bet, last, house } = this
    if (this.isPlaying) {
      const may = blackjackChoices(table)
      // A move that isn't allowed stays visible but switched off, so the keys don't shift during a
      // hand.
      const button = (label: string, action: BlackjackAction): Button => ({
        label,
        off: !may[action],
        press: () => this.act(action),
      })
      return [button('Hit', 'hit'), button('Stand', 'stand'), button('Double', 'double'), button('Split', 'split')]
    }
    const clear = () => {
      // Chips that are still in the hand are put away too, not just those in the circle.
      house.hand.empty()
      this.clear()
    }
    const again = table.phase === 'over' && last > 0 && !bet
    return [
      { label: 'Clear', kind: 'quiet', off: !bet && !house.hand.held.length, press: clear },
      again
        ? { label: `Deal again ${formatDollars(last)}`, kind: 'main', press: () => this.deal(last) }
        : { label: 'Deal', kind: 'main', off: !bet, press: () => this.deal(bet) },
    ]
  }

  aside(): number {
    // Before the deal, the bet is laid out but not yet taken from the player. Once dealt, it has
    // been taken and must not be counted again.
    return this.table.phase === 'betting' ? this.bet : 0
  }

  leave(): void {
    // `isPlaying` is read once here, because standing to the end changes the phase and it is
    // needed again below.
    const { house, table, isPlaying } = this
    // Stands on what is left to play. `finish` then pays at once, without waiting for the dealer's
    // cards to be turned.
    if (isPlaying) this.played(standToEnd(table, house.below))
    this.finish()
    if (isPlaying) house.tell(handResult(table.hands, totalReturns(table) - totalBets(table)))
    this.bet = 0
  }
}
