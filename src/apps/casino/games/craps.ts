// Craps alone against the house. Bets that are not decided yet stay on the table while the player walks about.
import type { Pen } from '../draw/base/pen.ts'
import { DICE_TUMBLE_MS, drawCrapsTable } from '../draw/games/craps.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { Button, Game } from '../game.ts'
import {
  betRoom,
  CRAPS_KINDS,
  type CrapsKind,
  type CrapsRoll,
  type CrapsTable,
  canTakeDown,
  newCrapsTable,
  resolveRoll,
  rollDice,
} from '../rules/craps.ts'
import { formatDollars } from '../rules/money.ts'
import { BetTable, totalOf } from '../table/bet-table.ts'
import type { FeltArea } from '../table/felt-table.ts'

/**
 * Runs a craps table whose bets can outlive a single roll. A press on Roll works out the result at
 * once from the chips on the table; the base table then plays it as a round, while `paint` shows
 * its dice. `outcome` says what is paid and which bets stay, and `ended` keeps the new point for
 * the next roll. The live chips are in `bets` and the point is in `last`, so the rules must be
 * asked through `table`, which joins the two.
 */
export const craps: Game = (house) => {
  const table = new Craps(house)
  return { views: { craps: table }, owed: () => ({ dollars: table.owed }) }
}

class Craps extends BetTable<CrapsKind, CrapsRoll> {
  protected readonly felt = 'green'
  protected readonly where = 'craps'
  /** The point and the dice after the last roll. The chips that are on the table now are in `bets`. */
  private last: CrapsTable = newCrapsTable()
  private said: readonly string[] = ['Bet the pass line, then roll.']
  private area: PlayArea | null = null

  protected get msg(): string {
    // While `said` is empty, as during a roll, this gives an empty string, which `leave` treats as
    // nothing to tell.
    return this.said.join('. ')
  }
  private get table(): CrapsTable {
    // The chips inside `last` date from the end of the last roll, so they are replaced as a whole.
    // The bets of a new table come first, so that a kind without chips still has an entry.
    return { ...this.last, bets: { ...newCrapsTable().bets, ...Object.fromEntries(this.bets) } }
  }

  override draw(pen: Pen, area: PlayArea, now: number): void {
    this.area = area
    super.draw(pen, area, now)
  }

  protected paint(pen: Pen, area: FeltArea, now: number) {
    const { round, said } = this
    const { point, bets, dice } = this.table
    // `last` changes only in `ended`, so during a roll the new dice must come from the round,
    // while the point drawn is still the old one.
    const picture = { point, bets, dice: round?.result.table.dice ?? dice, rolledAt: round?.at ?? null, said }
    return drawCrapsTable(pen, area, picture, now)
  }

  /**
   * Returns how many of the offered dollars the table takes; 0 refuses them all and tells the
   * player why. With $5 on the pass line and a point, $100 offered as odds has room for $10, so 10
   * is returned.
   */
  protected room(kind: CrapsKind, dollars: number): number {
    const { house, limits, table } = this
    const [least, most] = limits
    const room = betRoom(table, kind)
    const on = table.bets[kind]
    const isOdds = kind === 'odds'
    // An odds bet may be larger than the table's maximum. Only the bet on the pass line limits it.
    const taken = Math.min(dollars, room, isOdds ? room : most - on)
    // The order of the checks picks the right message: no room is a matter of the rules, and only
    // after that do the table's limits count. The minimum is compared with the whole bet, so a
    // small chip may be added to a bet that has already reached it.
    if (room <= 0)
      house.tell(
        isOdds
          ? 'Odds go behind a pass line bet once there is a point, up to twice the line.'
          : 'The line bets go down before the come-out roll.',
      )
    else if (taken <= 0) house.tell(`This table takes ${formatDollars(most)} a bet at most.`)
    else if (!isOdds && on + taken < least) house.tell(`This table's bets start at ${formatDollars(least)}.`)
    else return taken
    return 0
  }

  protected override stuck(kind: CrapsKind): string | null {
    return canTakeDown(this.table, kind) ? null : 'A pass line bet stays until it is decided.'
  }

  protected outcome({ table, paid }: CrapsRoll) {
    const stays = CRAPS_KINDS.map((kind) => [kind, table.bets[kind]] as const).filter(([, dollars]) => dollars > 0)
    // Kinds without chips are left out, so the map holds just the bets that wait for another roll.
    return { back: paid, stays: new Map(stays) }
  }

  protected lasts(): number {
    return DICE_TUMBLE_MS
  }

  protected ended({ table, said, lost }: CrapsRoll, net: number): void {
    // From here on, `table` uses the new point, so bets that are laid next are judged by it.
    this.last = table
    this.said = net > 0 ? [`You win ${formatDollars(net)}`, ...said] : said
    // A roll that neither wins nor loses anything, such as one that just sets a point, gets the
    // quiet chip sound.
    this.house.sound(net > 0 ? 'win' : lost > 0 ? 'lose' : 'chip')
  }

  private roll(): void {
    const { house, area } = this
    if (this.round || !totalOf(this.bets)) return
    this.said = []
    // The dice are decided here, before they are seen to tumble. That is why leaving early can
    // settle the same roll.
    this.begin(resolveRoll(this.table, rollDice(house.below)))
    if (area) house.hand.goTo(Math.round(0.62 * area.w), Math.round(0.75 * area.bottom))
    house.hand.move('shake')
    house.sound('card')
  }

  private takeDown(): void {
    this.house.hand.empty()
    // Chips in the hand go first. The message then appears only if `clear` reports that it could
    // not take down anything.
    if (!this.clear()) this.house.tell('Nothing can come down now: a pass line bet stays until it is decided.')
  }

  buttons(): readonly Button[] {
    const off = this.round !== null
    const isLaid = totalOf(this.bets) > 0
    // Chips that are merely held also count, because "Take down" empties the hand too.
    const nothing = !isLaid && !this.house.hand.held.length
    return [
      { label: 'Take down', kind: 'quiet', off: off || nothing, press: () => this.takeDown() },
      { label: 'Roll', kind: 'main', off: off || !isLaid, press: () => this.roll() },
    ]
  }

  /** Settles a roll that is under way. Bets that are not decided wait for the next visit. */
  override leave(): void {
    // The round is read before `settle`, so that it is still known afterwards whether a roll was
    // under way. In that case the player hears its result instead of the note about waiting chips.
    const { round } = this
    this.settle()
    const laid = totalOf(this.bets)
    if (round && this.msg) this.house.tell(this.msg)
    else if (laid) this.house.tell(`Your ${formatDollars(laid)} on the table waits for you.`)
  }
}
