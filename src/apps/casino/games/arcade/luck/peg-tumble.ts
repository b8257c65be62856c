// Peg Tumble: a ball drops through eight rows of pegs, left or right at each, into one of nine cups.
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import {
  DROP_MS,
  drawPegBoard,
  PEG_CUPS,
  PEG_ROWS,
  pegLayout,
  ROW_MS,
  rightsOf,
} from '../../../draw/arcade/fields/peg-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { SpriteButtonHit } from '../../../draw/people/hand.ts'
import type { Spot } from '../../../game.ts'
import type { Below } from '../../../rules/draws.ts'
import type { Cabinet } from '../cabinet/machine.ts'
import { type Drawn, LuckMachine, type Words } from './luck-machine.ts'

/**
 * Plays a round on top of `LuckMachine`: pressing the button calls `drop`, and `tumble` draws all
 * turns, the cup and the tickets before the ball moves. Everything shown afterwards is worked out
 * from those turns and the time since the drop: `lit` lists the pegs met so far, `step` plays a
 * sound for each new one, and `draw` passes them on to the picture. The table of odds is computed
 * once from the cups and the number of rows.
 */
const TOP = 500

interface Fall extends Drawn {
  /** The ball's turns, from the top row down. 1 is a turn to the right. */
  readonly turns: readonly number[]
  /** The number of the cup, which is how often the ball turned right. */
  readonly cup: number
}

export function tumble(below: Below): Fall {
  const turns = Array.from({ length: PEG_ROWS }, () => below(2))
  // The turns 1, 0, 1, 1, 0, 0, 1, 0 hold four to the right, so the ball ends in cup 4, counted
  // from 0.
  const cup = rightsOf(turns, PEG_ROWS)
  return { turns, cup, tickets: PEG_CUPS[cup] ?? 0, ms: DROP_MS + PEG_ROWS * ROW_MS }
}

const WORDS: Words<Fall> = {
  ready: 'Press the button. Luck: left or right at every peg.',
  unplayed: 'the ball was not dropped',
  left: ({ tickets }) => `The ball ended in a cup of ${tickets}: ${tickets} tickets.`,
  result: ({ tickets }) =>
    tickets === TOP
      ? {
          msg: `An outside cup! ${tickets} tickets. A chip plays again.`,
          shout: `An outside cup at Peg Tumble: ${tickets} tickets!`,
          isTop: true,
        }
      : { msg: `${tickets} tickets. A chip plays again.`, shout: `Won ${tickets} tickets at Peg Tumble!` },
}

/** How many of the 256 ways down end in each cup. */
const WAYS = Array.from({ length: PEG_ROWS }).reduce<readonly number[]>(
  (row) => [...row, 0].map((ways, cup) => ways + (row[cup - 1] ?? 0)),
  [1],
)
const ALL_WAYS = 2 ** PEG_ROWS
/**
 * Highest first and without repeats. `ROWS` is made from this list, so `face` can use an index in
 * it as the row to light.
 */
const VALUES = [...new Set<number>(PEG_CUPS)].sort((a, b) => b - a)
const ROWS = VALUES.map((value) => {
  // Adds the ways of all cups that pay the same. Two cups with 8 ways each and equal prizes share
  // one row that says 16.
  const ways = WAYS.reduce((sum, count, cup) => sum + (PEG_CUPS[cup] === value ? count : 0), 0)
  return [`${value}`, `${ways}`] as const
})
const NOTE = [
  'LUCK.',
  'AT EVERY PEG',
  'LEFT OR RIGHT,',
  'ONE AS LIKELY',
  'AS THE OTHER.',
  '',
  `OF ${ALL_WAYS} BALLS,`,
  'SO MANY END',
  'IN SUCH A CUP.',
]

export class PegTumble extends LuckMachine<Fall> {
  readonly look = CABINET_LOOKS.peg
  private button: SpriteButtonHit | null = null
  private heard = 0

  constructor(cabinet: Cabinet) {
    super(cabinet, WORDS)
  }

  override start(): void {
    // Without this, the count of the last ball would keep the pegs of the next one silent.
    this.heard = 0
    super.start()
  }

  private drop(): void {
    const { house } = this.cabinet
    house.sound('tick')
    // A press makes a tick in any phase, but drops a ball only when a chip is waiting.
    if (this.phase !== 'ready') return
    house.sound('blip')
    this.play(() => tumble(house.below), 'Down it goes.')
  }

  /** Milliseconds since the drop; null before it. */
  private get fallen(): number | null {
    const { phase, drawn, age } = this
    if (!drawn || phase === 'ready' || phase === 'idle') return null
    // `age` starts again at 0 when the phase changes, so the length of the fall is added to let
    // the time run on. Pegs lit late in the fall thus keep ageing after the ball is in its cup.
    return phase === 'over' ? drawn.ms + age : age
  }

  /** The pegs that the ball has met, and how long ago. */
  private get lit() {
    const { fallen } = this
    const turns = this.drawn?.turns ?? []
    if (fallen === null) return []
    // Row `row` is met at `DROP_MS + row * ROW_MS`. Its peg follows from the right turns in the
    // rows above it alone.
    return turns
      .map((_, row) => ({ row, i: rightsOf(turns, row), age: fallen - DROP_MS - row * ROW_MS }))
      .filter(({ age }) => age >= 0)
  }

  override step(): void {
    // Catches up if the ball met several pegs since the last step, with one sound for each.
    for (const met = this.lit.length; this.heard < met; this.heard++) this.cabinet.house.sound('thunk')
    super.step()
  }

  spots(): readonly Spot[] {
    return this.button ? [{ ...this.button, press: () => this.drop() }] : []
  }

  face() {
    const { phase, drawn, msg, lastText } = this
    const isOver = phase === 'over' && drawn
    return {
      heads: ['GIVES', `OF ${ALL_WAYS}`],
      rows: ROWS,
      lit: isOver ? VALUES.indexOf(drawn.tickets) : null,
      reads: [
        ['CUP', isOver ? `${drawn.cup + 1}` : '-'],
        ['LAST', lastText],
      ],
      msg,
      note: NOTE,
    } as const
  }

  draw(pen: Pen, field: Box, now: number): void {
    const { phase, drawn, age } = this
    const picture = {
      phase: phase === 'show' ? 'fall' : phase,
      ...(phase === 'show' && drawn && { fall: { turns: drawn.turns, age } }),
      ...(phase === 'over' && drawn && { ended: { cup: drawn.cup, age } }),
      lit: this.lit,
      isPressed: this.cabinet.house.pressed() === 'drop',
    } as const
    // The button's place is known only from drawing, so `spots` offers nothing to press until this
    // has run.
    this.button = drawPegBoard(pen, pegLayout(field), picture, now)
  }
}
