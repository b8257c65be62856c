// Firefly Ring: a firefly circles over forty lanterns. When the player presses STOP, chance picks the lantern on which
// it settles.
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import { drawRing, lanternValue, ringLayout } from '../../../draw/arcade/fields/ring-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { SpriteButtonHit } from '../../../draw/people/hand.ts'
import type { Spot } from '../../../game.ts'
import type { Below } from '../../../rules/draws.ts'
import type { Cabinet } from '../cabinet/machine.ts'
import { type Drawn, LuckMachine, type Words } from './luck-machine.ts'

const LANTERNS = 40
/** Lanterns a second. */
const SPEED = 56
const TOP = 500

interface Flight extends Drawn {
  /** Where the firefly was at the press, how many lanterns it passes from there, and the one on which it settles. */
  readonly from: number
  readonly far: number
  readonly place: number
}

/**
 * Sends the firefly at least two more rounds, and on to a lantern that chance picks. It starts as fast as it was
 * circling, and slows down evenly.
 */
export function flyOn(from: number, below: Below): Flight {
  const place = below(LANTERNS)
  const rest = (((place - from) % LANTERNS) + LANTERNS) % LANTERNS
  const far = 2 * LANTERNS + rest + (rest < 6 ? LANTERNS : 0)
  return { from, far, place, tickets: lanternValue(place), ms: (2000 * far) / SPEED }
}

const WORDS: Words<Flight> = {
  ready: 'Press the button. Luck: every lantern is as likely.',
  unplayed: 'the button was not pressed',
  left: ({ tickets }) => `The firefly settled on ${tickets}: ${tickets} tickets.`,
  result: ({ tickets }) =>
    tickets === TOP
      ? {
          msg: `The gold lantern! ${tickets} tickets. A chip plays again.`,
          shout: `The gold lantern at Firefly Ring: ${tickets} tickets!`,
          isTop: true,
        }
      : { msg: `${tickets} tickets. A chip plays again.`, shout: `Won ${tickets} tickets at Firefly Ring!` },
}

const ALL = Array.from({ length: LANTERNS }, (_, at) => lanternValue(at))
const VALUES = [...new Set<number>(ALL)].sort((a, b) => b - a)
const ROWS = VALUES.map((value) => {
  const count = ALL.filter((one) => one === value).length
  return [value === TOP ? `${value} GOLD` : `${value}`, `${count}`] as const
})
const NOTE = ['LUCK,', 'NOT SKILL.', 'EVERY LANTERN', 'IS AS LIKELY:', `1 IN ${LANTERNS} EACH.`]

export class FireflyRing extends LuckMachine<Flight> {
  readonly look = CABINET_LOOKS.ring
  private button: SpriteButtonHit | null = null
  private ticked = 0

  constructor(cabinet: Cabinet) {
    super(cabinet, WORDS)
  }

  override start(): void {
    this.ticked = 0
    super.start()
  }

  /**
   * Where the firefly is: 2.5 is halfway between lanterns 2 and 3. In flight, the number keeps growing after a full
   * round. Null while the firefly sleeps.
   */
  private get at(): number | null {
    const { phase, drawn, age } = this
    if (phase === 'ready') return (age / 1000) * SPEED
    if (!drawn || phase === 'idle') return null
    if (phase === 'over') return drawn.place
    return drawn.from + drawn.far * (1 - (1 - Math.min(1, age / drawn.ms)) ** 2)
  }

  private stop(): void {
    const { house } = this.cabinet
    house.sound('tick')
    if (this.phase !== 'ready') return
    house.sound('blip')
    this.play(() => flyOn(this.at ?? 0, house.below), 'It flies on and settles where luck has it.')
  }

  override step(): void {
    const passed = Math.floor(this.at ?? 0)
    if (this.isBusy && passed !== this.ticked) {
      // A firefly that passes several lanterns in one frame ticks only if the last of them is an even one.
      if (passed - this.ticked < 2 || passed % 2 === 0) this.cabinet.house.sound('tick')
      this.ticked = passed
    }
    super.step()
  }

  spots(): readonly Spot[] {
    return this.button ? [{ ...this.button, press: () => this.stop() }] : []
  }

  face() {
    const { phase, drawn, msg, lastText } = this
    return {
      heads: ['GIVES', 'LANTERNS'],
      rows: ROWS,
      lit: phase === 'over' && drawn ? VALUES.indexOf(drawn.tickets) : null,
      reads: [
        ['THE FIREFLY', this.at === null ? '-' : `${lanternValue(Math.round(this.at))}`],
        ['LAST', lastText],
      ],
      msg,
      note: NOTE,
    } as const
  }

  draw(pen: Pen, field: Box, now: number): void {
    const { phase, age } = this
    const picture = {
      at: this.at,
      settledT0: phase === 'over' ? now - age : null,
      ready: phase === 'ready',
      pressed: this.cabinet.house.pressed() === 'stop',
    }
    this.button = drawRing(pen, ringLayout(field), picture, now)
  }
}
