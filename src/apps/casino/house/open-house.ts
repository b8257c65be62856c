// The casino as its games see it, for one player: the player's chips, the drawn hand, and all games with what lies on
// their tables.
import { messageOf } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import type { ChainTip } from '../chips/chain-tip.ts'
import { addChips, chipsOf, spendChips } from '../chips/chips.ts'
import { together } from '../chips/kept.ts'
import { keepOwed } from '../chips/owed.ts'
import { addTickets, ticketsOf } from '../chips/tickets.ts'
import type { FloorScene } from '../draw/floors/scene.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { FloorRoom } from '../floor/floor-room.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Game, Holdings, House, SharedTable, View } from '../game.ts'
import { DrawnHand } from '../hand/hand.ts'
import { Taps } from '../hand/taps.ts'
import { belowFrom } from '../rules/draws.ts'
import { CHIP_UNITS_PER_DOLLAR, formatDollars, toChipUnits } from '../rules/money.ts'
import { playSound, type SoundName } from '../sound/effects.ts'
import { Play } from './play.ts'

/** Everybody on the floor is told of a win of at least this many dollars, if the game passes `where` to `won`. */
const BIG_WIN = 500

/** The parts of the casino that stay the same when the wallet switches to another identity. */
interface Building {
  readonly now: () => number
  readonly scale: () => number
  readonly tell: (text: string) => void
  readonly room: FloorRoom
  readonly chain: ChainTip
  /** The name under which the device keeps what the tables owe; null until there is one. */
  readonly tables: () => string | null
  readonly copy: () => void
  readonly left: () => void
}

export class OpenHouse implements House {
  readonly identity: string
  readonly hand: DrawnHand
  readonly below = belowFrom(() => new DataView(randomBytes(4).buffer).getUint32(0))
  readonly table: SharedTable
  readonly chain: ChainTip
  readonly tell: (text: string) => void
  readonly now: () => number
  readonly scale: () => number
  readonly copy: () => void
  /** The game that the player sits at. */
  play: Play | null = null
  private readonly games: readonly ReturnType<Game>[]
  private readonly views: ReadonlyMap<string, View>
  private readonly taps: Taps
  private readonly building: Building
  private readonly ending = new AbortController()
  private noted: Holdings = { dollars: 0 }

  constructor(identity: string, games: readonly Game[], building: Building) {
    this.identity = identity
    this.building = building
    const { room } = building
    this.table = {
      get room() {
        return room.room
      },
      ask: (request) => room.ask(request),
      // A message from the shared table can move chips, just as a press can.
      listen: (hear) => room.listen((state, isAnswer) => this.keep(() => hear(state, isAnswer))),
    }
    this.chain = building.chain
    this.tell = building.tell
    this.now = building.now
    this.scale = building.scale
    this.copy = building.copy
    this.hand = new DrawnHand(this)
    this.taps = new Taps(this.hand, this.now)
    this.games = games.map((game) => game(this))
    this.views = new Map(this.games.flatMap(({ views }) => Object.entries(views)))
  }

  get closed(): AbortSignal {
    return this.ending.signal
  }

  /**
   * Runs anything that may move chips. Afterwards the chips, and what the tables owe the player, are stored in one
   * step, even if `change` throws.
   */
  keep(change: () => void): void {
    const failures: unknown[] = []
    together(() => {
      try {
        change()
      } catch (error) {
        failures.push(error)
      }
      this.noteOwed()
    })
    if (failures.length) throw failures[0]
  }

  private noteOwed(): void {
    const name = this.building.tables()
    if (name === null) return
    let dollars = 0
    let tickets = 0
    for (const game of this.games) {
      const owed = game.owed?.()
      dollars += owed?.dollars ?? 0
      tickets += owed?.tickets ?? 0
    }
    if (dollars === this.noted.dollars && tickets === (this.noted.tickets ?? 0)) return
    this.noted = { dollars, tickets }
    keepOwed(this.identity, name, this.noted)
  }

  // These are arrow functions, so that games can write `const { take, give } = house`.
  readonly chips = (): number => chipsOf(this.identity) / CHIP_UNITS_PER_DOLLAR

  readonly tickets = (): number => ticketsOf(this.identity)

  /** The player's chips in dollars, without those that are laid out for a bet but not taken by the table yet. */
  readonly chipsLeft = (): number => this.chips() - (this.play?.view.aside?.() ?? 0)

  readonly available = (): number => this.chipsLeft() - this.hand.inHand

  readonly take = (dollars: number): boolean => {
    try {
      spendChips(this.identity, toChipUnits(dollars))
      return true
    } catch (error) {
      this.tell(messageOf(error))
      return false
    }
  }

  readonly give = (dollars: number): void => {
    addChips(this.identity, toChipUnits(dollars))
  }

  readonly giveTickets = (tickets: number): void => {
    addTickets(this.identity, tickets)
  }

  readonly shout = (text: string): void => {
    this.building.room.shout(text)
  }

  readonly won = (net: number, where?: string): void => {
    if (net > 0) this.play?.win(net, this.now())
    if (net < BIG_WIN || !where) return
    this.sound('bigwin')
    this.shout(`Just won ${formatDollars(net)} at ${where}!`)
  }

  readonly sound = (name: SoundName): void => {
    playSound(name)
  }

  readonly pressed = (): string | null => this.taps.pressed()

  /** Whether there is a game of this name. */
  has(game: string): boolean {
    return this.views.has(game)
  }

  sitAt(thing: FloorThing, area: PlayArea): void {
    const view = thing.use && this.views.get(thing.use.game)
    if (!view) return
    this.keep(() => {
      this.play = new Play(thing, view, this.hand, this.taps, area)
    })
  }

  /** Settles the game that the player sits at. After that they stand on the floor again. */
  readonly leave = (): void => {
    const { play } = this
    if (!play) return
    this.keep(() => {
      this.play = null
      play.leave()
    })
    this.building.left()
  }

  /** What boards and tables show on the floor, while the player walks about. */
  outside(now: number): Partial<FloorScene> {
    return Object.assign({}, ...this.games.map((game) => game.outside?.(now)))
  }

  /** Why the player may not leave the floor; null if they may. */
  stay(): string | null {
    for (const game of this.games) {
      const why = game.stay?.()
      if (why) return why
    }
    return null
  }

  /** Leaves the game, and pays everything that the tables still owe the player. */
  close(): void {
    this.leave()
    this.ending.abort()
    together(() => {
      for (const game of this.games) {
        const { dollars = 0, tickets = 0 } = game.owed?.() ?? {}
        this.give(dollars)
        this.giveTickets(tickets)
      }
      const name = this.building.tables()
      if (name !== null) keepOwed(this.identity, name, { dollars: 0 })
    })
  }
}
