// A machine on which chance decides. A chip goes in, the player plays, and the result is decided at once. The machine
// then shows an animation that leads to this result, and pays.
import type { CabinetLook } from '../../../draw/arcade/cabinet.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings } from '../../../game.ts'
import { type Cabinet, type Machine, PLAY_DOLLARS, PUT_A_CHIP } from '../cabinet/machine.ts'

/** A result, decided before its animation begins. */
export interface Drawn {
  readonly tickets: number
  /** How many milliseconds the animation before the result takes. */
  readonly ms: number
}

export interface Words<Draw extends Drawn> {
  /** What the machine says when the chip is in. */
  readonly ready: string
  /** Why a chip comes back, such as "the ball was not dropped". */
  readonly unplayed: string
  /** What to tell a player who leaves before the result has been shown. */
  readonly left: (drawn: Draw) => string
  /** `isTop` is for the best prize: it calls the cabinet's `flash`. */
  readonly result: (drawn: Draw) => { readonly msg: string; readonly shout: string; readonly isTop?: boolean }
}

export abstract class LuckMachine<Draw extends Drawn> implements Machine {
  abstract readonly look: CabinetLook
  readonly buys: Machine['buys'] = 'a game'
  readonly isLit: boolean = true
  protected phase: 'idle' | 'ready' | 'show' | 'over' = 'idle'
  /** The result that is being shown. It stays until the next chip goes in. */
  protected drawn: Draw | null = null
  /** Tickets of the last round. */
  protected last: number | null = null
  protected msg = PUT_A_CHIP
  private since = 0
  protected readonly cabinet: Cabinet
  private readonly words: Words<Draw>

  constructor(cabinet: Cabinet, words: Words<Draw>) {
    this.cabinet = cabinet
    this.words = words
  }

  get isBusy(): boolean {
    return this.phase === 'ready' || this.phase === 'show'
  }
  /** How long the current phase has lasted. */
  protected get age(): number {
    return this.cabinet.clock() - this.since
  }
  /** "25", or "-" before the first round. */
  protected get lastText(): string {
    return `${this.last ?? '-'}`
  }

  private begin(phase: 'idle' | 'ready' | 'show' | 'over', msg: string): void {
    this.phase = phase
    this.since = this.cabinet.clock()
    this.msg = msg
  }

  abstract face(): ReturnType<Machine['face']>
  abstract draw(pen: Pen, field: Box, now: number): void

  start(): void {
    this.drawn = null
    this.begin('ready', this.words.ready)
  }

  /** Takes the result from `draw`, and starts the animation. Does nothing if no chip is waiting to be played. */
  protected play(draw: () => Draw, msg: string): void {
    if (this.phase !== 'ready') return
    this.drawn = draw()
    this.begin('show', msg)
  }

  step(): void {
    if (this.phase === 'show' && this.drawn && this.age >= this.drawn.ms) this.settle(this.drawn)
  }

  private settle(drawn: Draw): void {
    const { msg, shout, isTop } = this.words.result(drawn)
    this.last = drawn.tickets
    this.begin('over', msg)
    if (isTop) this.cabinet.flash()
    this.cabinet.pay(drawn.tickets, shout)
  }

  owed(): Holdings {
    if (this.phase === 'ready') return { dollars: PLAY_DOLLARS }
    return { dollars: 0, tickets: this.phase === 'show' ? (this.drawn?.tickets ?? 0) : 0 }
  }

  leave(): void {
    const { house } = this.cabinet
    if (this.phase === 'ready') {
      house.give(PLAY_DOLLARS)
      this.begin('idle', PUT_A_CHIP)
      house.tell(`Your chip is back: ${this.words.unplayed}.`)
    } else if (this.phase === 'show' && this.drawn) {
      this.settle(this.drawn)
      house.tell(this.words.left(this.drawn))
    }
  }
}
