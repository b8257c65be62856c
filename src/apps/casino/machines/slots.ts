// The slot machines of the lobby and the second floor. The result is decided before the reels turn; they only show it.
import type { Pen } from '../draw/base/pen.ts'
import { drawSlotMachine, type SlotHits, type SlotPicture } from '../draw/games/slots.ts'
import type { PlayArea } from '../draw/games/view.ts'
import { atlasFrameAt, atlasFrameBox } from '../draw/people/hands.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Game, House, Spot, View } from '../game.ts'
import { formatDollars } from '../rules/money.ts'
import { pullSlots, REEL_STRIPS, SLOT_PAYTABLE, type SlotPull } from '../rules/slots.ts'

/** How long each reel turns. */
const REEL_STOP_MS = [800, 1250, 1700] as const
/**
 * A turning reel moves on by one symbol of its strip in this time.
 */
const STOP_MS = 45
const TICK_MS = 70
const LEVER_MS = 460
/** The reels begin to turn just after the lever has reached its lowest point. */
const LEVER_START_MS = 200
const IDLE_STOPS = [3, 7, 11] as const
const LONG_AGO = -1e9

/**
 * The order of each strip is kept, because `picture` hands over the reel's position as a place in
 * this list. A blank has an empty name.
 */
const PICTURES = REEL_STRIPS.map((strip) => strip.map((symbol) => (symbol === 'blank' ? '' : `sym-${symbol}`)))
const CABINETS: Readonly<Record<number, string>> = { 5: '#1c3f8f', 25: '#8a6a1a' }
/**
 * `settle` compares these word for word with the `line` texts of the paytable. A line spelled
 * differently there gets the ordinary win sound.
 */
const JACKPOTS = ['VYK VYK VYK', '7 7 7']

export const slots: Game = (house) => {
  const machine = new SlotMachine(house)
  return { views: { slots: machine }, owed: () => ({ dollars: machine.owed }) }
}

class SlotMachine implements View {
  /** What the current pull has won. It is paid when the reels have stopped. */
  owed = 0
  private readonly house: House
  private denom = 1
  /**
   * `enter` does not reset this, so the bet goes along to the next machine.
   */
  private coins = 1
  private pull: SlotPull | null = null
  private startedAt = LONG_AGO
  /** When each reel stopped. */
  private stops: readonly number[] = []
  private tickedAt = 0
  private leverAt = LONG_AGO
  /**
   * True from the pull of the lever until `turn` starts the reels. No money has been taken yet.
   */
  private isStarting = false
  private msg = ''
  private shower = { t0: 0, coins: 0 }
  private hits: SlotHits | null = null

  constructor(house: House) {
    this.house = house
  }

  enter({ use }: FloorThing): void {
    this.denom = use?.denom ?? 1
    this.pull = null
    this.stops = []
    this.shower = { t0: 0, coins: 0 }
    this.msg = `$${this.denom} a coin, one to three coins a pull.`
    this.hits = null
  }

  /**
   * A pull is over when three stops are recorded. `pull` itself stays set afterwards, so that the
   * reels keep showing the result.
   */
  private get isTurning(): boolean {
    return this.pull !== null && this.stops.length < REEL_STOP_MS.length
  }

  /**
   * Takes the bet first, and does nothing if the house refuses it. The result is known at once,
   * and `owed` holds the win while the reels turn. With a $5 coin, `pays` of 10 makes $50 owed.
   */
  private start(): void {
    const { house, coins, denom } = this
    this.isStarting = false
    if (this.isTurning || !house.take(coins * denom)) return
    this.pull = pullSlots(coins, house.below)
    this.owed = this.pull.pays * denom
    this.startedAt = house.now()
    this.stops = []
    this.shower = { t0: 0, coins: 0 }
    this.msg = ''
    house.sound('chip')
  }

  private turn(now: number): void {
    if (this.isStarting && now - this.leverAt >= LEVER_START_MS) this.start()
    if (!this.isTurning) return
    const due = REEL_STOP_MS.filter((ms) => now - this.startedAt >= ms).length
    // A late frame may find several reels due. At 1300 ms two have to stop, so the loop adds both,
    // with a sound for each.
    for (; this.stops.length < due; this.house.sound('stop')) this.stops = [...this.stops, now]
    if (!this.isTurning) this.settle()
    else if (now - this.tickedAt > TICK_MS) {
      this.tickedAt = now
      this.house.sound('tick')
    }
  }

  /**
   * Runs once for each pull, when the last stop is recorded. Without a winning row, `line` is
   * empty and the house gives 0.
   */
  private settle(): void {
    const { house, pull, denom, owed } = this
    if (!pull) return
    const { line = '' } = SLOT_PAYTABLE[pull.row] ?? {}
    house.give(owed)
    this.owed = 0
    this.msg = owed ? `${line}: you win ${formatDollars(owed)}!` : 'No win this time.'
    if (!owed) return
    // The shower grows slowly with the win: `pays` of 1 gives 3 coins, 10 gives 10, and from 24
    // coins on it stays the same.
    this.shower = { t0: house.now(), coins: Math.min(24, Math.max(3, Math.round(3 * Math.log2(pull.pays + 1)))) }
    house.sound(JACKPOTS.includes(line) ? 'bigwin' : 'win')
    house.won(owed)
    if (owed >= 500) house.shout(`${line}! ${formatDollars(owed)} on the $${denom} slots!`)
  }

  private addCoin(): void {
    this.coins = (this.coins % 3) + 1
    this.house.sound('chip')
  }

  /**
   * Only notes the time. `turn` starts the reels once the lever is down, even if no hand can be
   * shown.
   */
  private pullLever(): void {
    this.leverAt = this.house.now()
    this.isStarting = true
    this.house.sound('doors')
    const { ball } = this.hits ?? {}
    if (!ball) return
    const { cap } = atlasFrameBox('lever-grip')
    this.house.hand.show('lever-grip', ball.x + ball.w - cap.x - cap.w, ball.y - cap.y, LEVER_MS)
  }

  private dropCoin(slot: { x: number; y: number; w: number; h: number }): void {
    const { x, y } = atlasFrameAt('coin-hand', slot)
    this.house.hand.show('coin-hand', x, y, 420)
    this.addCoin()
  }

  /**
   * Time moves on only here, so reels stop and wins are paid while the machine is drawn. `turn`
   * comes first, so that the picture shows the new state.
   */
  draw(pen: Pen, area: PlayArea, now: number): void {
    this.turn(now)
    const colour = CABINETS[this.denom] ?? '#7e1820'
    this.hits = drawSlotMachine(pen, area, this.picture(now), now, this.house.pressed(), colour)
  }

  private picture(now: number): SlotPicture {
    const { pull, stops, denom } = this
    const lit = pull && !this.isTurning && pull.row >= 0 ? pull.row : null
    return {
      title: `$${denom} VELMORA GOLD`,
      coins: this.coins,
      rows: SLOT_PAYTABLE,
      lit,
      reels: PICTURES.map((strip, k) => {
        const stoppedT = stops[k] ?? LONG_AGO
        const spinning = pull !== null && stops[k] === undefined
        const still = pull?.stops[k] ?? IDLE_STOPS[k] ?? 0
        // The second reel is 7 symbols ahead and the third 14, so they do not turn in step. After
        // 450 ms the second is at 10 + 7 = 17, wrapped at the strip's length.
        const pos = spinning ? ((now - this.startedAt) / STOP_MS + 7 * k) % strip.length : still
        return { pos, strip, spinning, stoppedT }
      }),
      msg: this.msg,
      win: lit !== null,
      coinsT: this.shower.t0,
      coinsN: this.shower.coins,
      pullT: this.leverAt,
    }
  }

  /**
   * Offers nothing before the first drawing, or between the pull of the lever and the last stop,
   * so the bet cannot change meanwhile.
   */
  spots(): readonly Spot[] {
    const { hits } = this
    if (!hits || this.isTurning || this.isStarting) return []
    const press = { bet: () => this.addCoin(), spin: () => this.start() }
    const { x, y, w, h } = hits.coin
    return [
      ...hits.buttons.map((button) => ({ ...button, press: button.id === 'bet' ? press.bet : press.spin })),
      { ...hits.lever, pose: 'grab', press: () => this.pullLever() },
      { x: x - 3, y: y - 3, w: w + 6, h: h + 6, pose: 'pinch', press: () => this.dropCoin(hits.slot) },
    ]
  }

  /** Pays the current pull at once. */
  leave(): void {
    // A lever pulled just before leaving must not start a paid pull at the next machine, which
    // uses this same object.
    this.isStarting = false
    if (!this.isTurning) return
    // Records all three stops, so that `isTurning` is false and `settle` cannot run again for this
    // pull.
    this.stops = REEL_STOP_MS.map(() => this.house.now())
    this.settle()
    this.house.tell(this.msg)
  }
}
