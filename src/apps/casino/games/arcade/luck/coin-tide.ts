// Coin Tide: the player chooses a chute, and a disc comes down it. The lane below moves on, and the disc at its front
// edge falls.
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import { type Disc, drawTide, PUSH_MS, type TideLayout, tideLayout } from '../../../draw/arcade/fields/tide-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Spot } from '../../../game.ts'
import type { Cabinet } from '../cabinet/machine.ts'
import { type Drawn, LuckMachine, type Words } from './luck-machine.ts'
import {
  DISC_TICKETS,
  DISCS,
  freshShelf,
  GOLD_DISCS,
  loadShelf,
  type Push,
  pushLane,
  SLIPS,
  saveShelf,
  VYK_DISCS,
} from './shelf.ts'

/**
 * Plays a round on top of `LuckMachine`: a press on a chute calls `push`, which draws the whole
 * result, saves the new shelf and starts the animation. Until that ends, `this.shelf` keeps the
 * discs as they were before the push, and `step` then swaps in the new ones. `draw` stores the
 * layout from which `spots` makes the chutes that can be pressed.
 */
const NAMES: Readonly<Record<Disc, string>> = { coin: 'A coin', gold: 'A gold token', vyk: "The vyk's token" }
const CAME: Readonly<Record<Disc, string>> = {
  coin: 'In it goes.',
  gold: 'A gold token came down the chute.',
  vyk: "The vyk's token came down the chute.",
}

const WORDS: Words<Push & Drawn> = {
  ready: 'Pick a chute. Luck: one disc in six slips down the side.',
  unplayed: 'no chute was picked',
  left: ({ tickets }) =>
    tickets ? `Coin Tide gave ${tickets} tickets.` : 'Coin Tide: the disc slipped down the side.',
  result: ({ fell, inTray, tickets }) => {
    // The vyk's token counts as the top prize only if it lands in the tray; slipping down the side
    // it pays nothing.
    const isTop = inTray && fell === 'vyk'
    return {
      msg: inTray
        ? `${NAMES[fell]} in the tray: ${tickets} tickets. A chip plays again.`
        : `${NAMES[fell]} slipped down the side: nothing. A chip plays again.`,
      shout: isTop ? `The vyk's token at Coin Tide: ${tickets} tickets!` : `Won ${tickets} tickets at Coin Tide!`,
      isTop,
    }
  },
}

/**
 * `face` lights a row by its index here, so `ROWS` must keep this order, with SIDE after it at
 * index 3, which is `KINDS.length`.
 */
const KINDS: readonly Disc[] = ['vyk', 'gold', 'coin']
const ROWS = [...KINDS.map((kind) => [kind.toUpperCase(), `${DISC_TICKETS[kind]}`] as const), ['SIDE', '0'] as const]
const NOTE = [
  'LUCK.',
  `OF ${DISCS} DISCS`,
  'DOWN A CHUTE:',
  `${DISCS - GOLD_DISCS - VYK_DISCS} COINS`,
  `${GOLD_DISCS} GOLD TOKENS`,
  `${VYK_DISCS} VYK TOKEN`,
  '',
  `OF ${SLIPS} DISCS`,
  'OVER THE LIP:',
  `${SLIPS - 1} IN THE TRAY`,
  '1 SLIPS OFF',
]

export class CoinTide extends LuckMachine<Push & Drawn> {
  readonly look = CABINET_LOOKS.tide
  /** The shelf as it is drawn, still without the push that is being shown. */
  private shelf = freshShelf()
  private layout: TideLayout | null = null

  constructor(cabinet: Cabinet) {
    super(cabinet, WORDS)
  }

  /** Reads the shelf again, because the player may have pushed discs in another tab. */
  enter(): void {
    this.shelf = loadShelf(this.cabinet.house.identity)
  }

  override start(): void {
    this.enter()
    super.start()
  }

  private push(lane: number): void {
    if (this.phase !== 'ready') return
    const { house } = this.cabinet
    // Reads the kept shelf once more, as another tab may have changed it since the chip went in.
    // Pushing an older copy would overwrite those changes.
    this.enter()
    const push = pushLane(this.shelf, lane, house.below)
    // Saved before the animation, so a player who leaves halfway still finds the shelf as it is
    // after the push.
    saveShelf(house.identity, push.shelf)
    this.play(() => ({ ...push, ms: PUSH_MS }), CAME[push.came])
    house.sound('chip')
  }

  override step(): void {
    const wasPushing = this.phase === 'show'
    super.step()
    // Happens just once, on the step that ends the animation. Doing it on every step in the over
    // phase would undo a later `enter`.
    if (wasPushing && this.phase === 'over' && this.drawn) this.shelf = this.drawn.shelf
  }

  spots(): readonly Spot[] {
    if (!this.layout || this.phase !== 'ready') return []
    // A chute's index is its lane. The area to press reaches 3 pixels above the chute and 5 below
    // it.
    return this.layout.chutes.map(({ x, y, w, h }, lane) => ({
      x,
      y: y - 3,
      w,
      h: h + 8,
      press: () => this.push(lane),
    }))
  }

  face() {
    const { phase, drawn, msg, lastText } = this
    const fallen = phase === 'over' && drawn
    // What the five front discs would pay if none slipped: four coins and a gold token make 4 * 25
    // + 150 = 250.
    const atLip = this.shelf.reduce((sum, [disc = 'coin']) => sum + DISC_TICKETS[disc], 0)
    return {
      heads: ['DISC', 'TICKETS'],
      rows: ROWS,
      lit: fallen ? (drawn.inTray ? KINDS.indexOf(drawn.fell) : KINDS.length) : null,
      reads: [
        ['AT THE LIP', `${atLip}`],
        ['LAST', lastText],
      ],
      msg,
      note: NOTE,
    } as const
  }

  draw(pen: Pen, field: Box, now: number): void {
    const { phase, drawn, age } = this
    this.layout = tideLayout(field)
    const picture = {
      shelf: this.shelf,
      isReady: phase === 'ready',
      ...(phase === 'show' && drawn && { push: { ...drawn, age } }),
      ...(phase === 'over' && drawn && { ended: { ...drawn, age } }),
    }
    drawTide(pen, this.layout, picture, now)
  }
}
