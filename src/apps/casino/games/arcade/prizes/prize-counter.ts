// The prize counter: players trade tickets for toys here, and see their own toys in the prize case.
import { messageOf } from '#common/errors.ts'
import { prizesOf, TOYS, ticketsOf, tradeForPrize } from '../../../chips/tickets.ts'
import { type CounterLayout, counterLayout, drawCounter } from '../../../draw/arcade/counter.ts'
import type { Pen } from '../../../draw/base/pen.ts'
import type { PlayArea } from '../../../draw/games/view.ts'
import type { SpriteButtonHit } from '../../../draw/people/hand.ts'
import type { House, Spot, View } from '../../../game.ts'
import { READ_MS } from '../../../hand/second-tap.ts'

/**
 * The order of the toys, which is also the order handed to the layout.
 */
const IDS = TOYS.map(({ id }) => id)
/**
 * How long a message stays in the picture, in milliseconds.
 */
const SAID_MS = 2800

/**
 * Each `draw` stores the layout and the buttons it has drawn, and `spots` makes them pressable, so
 * presses match the last picture. The presses change the fields here, which the next `draw` reads
 * again together with the player's tickets and prizes.
 */
export class PrizeCounter implements View {
  private readonly house: House
  /** Whether the player's own case is shown, not the shelf. */
  private isCase = false
  private picked: string | null = null
  /** The toy that the player has just got, and when. */
  private got: { readonly id: string; readonly at: number } | null = null
  private said = { text: '', at: 0 }
  private layout: CounterLayout | null = null
  private hits: readonly SpriteButtonHit[] = []

  constructor(house: House) {
    this.house = house
  }

  enter(): void {
    this.isCase = false
    this.picked = null
    this.got = null
    this.say('')
  }

  private say(text: string): void {
    // The time is stored with the text, because `draw` hides the text by its age and nothing has
    // to clear it.
    this.said = { text, at: this.house.now() }
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { house, got, said } = this
    const { identity } = house
    const held = prizesOf(identity)
    const pressed = house.pressed()
    this.layout = counterLayout(area, IDS)
    const picture = {
      mine: this.isCase,
      prizes: new Map(TOYS.map(({ id, name, tickets }) => [id, { name, tickets, have: held[id] ?? 0 }])),
      picked: this.picked,
      tickets: ticketsOf(identity),
      ...(got && { got: { id: got.id, age: now - got.at } }),
      ...(pressed && { pressed }),
      msg: now - said.at < SAID_MS ? said.text : '',
    }
    this.hits = drawCounter(pen, area, this.layout, picture, now)
  }

  spots(): readonly Spot[] {
    // The tick comes before the action, so it precedes the sound of a won or refused trade.
    const press = (act: () => void) => () => {
      this.house.sound('tick')
      act()
    }
    return [
      ...this.hits.map((button) => ({
        ...button,
        press: press(() => (button.id === 'case' ? this.turnRound() : this.trade())),
      })),
      ...(this.layout?.cells ?? []).map(({ id, rect }) => ({ ...rect, press: press(() => this.pointAt(id)) })),
    ]
  }

  private turnRound(): void {
    this.isCase = !this.isCase
    this.say('')
  }

  /**
   * On the shelf, this picks a toy for the trade. In the player's own case it picks nothing and
   * only says how many they have: two give "2 of them", one gives just the name, and none gives
   * "not won yet".
   */
  private pointAt(id: string): void {
    if (!this.isCase) {
      this.picked = id
      this.say('')
      return
    }
    const name = TOYS.find((toy) => toy.id === id)?.name ?? ''
    const have = prizesOf(this.house.identity)[id] ?? 0
    if (have > 1) this.say(`${name}, ${have} of them.`)
    else this.say(have ? `${name}.` : `${name}: not won yet.`)
  }

  private trade(): void {
    const { house, picked, got } = this
    // The second half of a double tap must not buy a second toy.
    if (this.isCase || (got && house.now() - got.at < READ_MS)) return
    // The pick stays after a trade, so a later press buys the same toy again without pointing at
    // it.
    if (!picked) {
      this.say('Point at a prize first.')
      return
    }
    try {
      // A refused trade throws, and its message is shown to the player. The lines after this one
      // are then skipped, so no toy is shown as won.
      tradeForPrize(house.identity, picked)
      // This time serves twice: as the age of the new toy in the picture, and for the wait against
      // a double tap.
      this.got = { id: picked, at: house.now() }
      this.say(`${TOYS.find(({ id }) => id === picked)?.name}: in your prize case.`)
      house.sound('win')
    } catch (error) {
      this.say(messageOf(error))
      house.sound('lose')
    }
  }

  leave(): void {}
}
