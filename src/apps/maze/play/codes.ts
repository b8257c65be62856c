// Words that are typed while one plays, and what they do. A run in which one was typed is not ranked.
import { fullCarry } from '#games/arms/carry.ts'
import { BOOSTS } from '#games/arms/supplies.ts'
import { faceGrin } from '#games/first-person/bar/face.ts'
import type { MazeWorld } from '../world.ts'

/** What a code may switch beside the world. */
interface Switches {
  /** Answers how it stands now. */
  god(): boolean
  ghost(): boolean
}

/** Each answers what is said. */
const CODES: Readonly<Record<string, (world: MazeWorld, switches: Switches) => string>> = {
  yymxv({ kept, face }) {
    kept.carry = fullCarry(kept.carry)
    kept.isCarryNew = true
    faceGrin(face)
    return 'everything, full; this run is not ranked'
  },
  alvbt: (_, { god }) => (god() ? 'god mode on; this run is not ranked' : 'god mode off'),
  skpqpk: (_, { ghost }) => (ghost() ? 'walking through walls; this run is not ranked' : 'walls are walls again'),
  tifmondgx({ boosts }) {
    boosts.set('goggles', BOOSTS.goggles.seconds)
    return 'night vision; this run is not ranked'
  },
}

const LONGEST = Math.max(...Object.keys(CODES).map(({ length }) => length))
/** So many letters of a code stand, and the next one belongs to it alone. */
const BEGUN = 2

export class Codes {
  private typed = ''

  constructor(
    private readonly world: MazeWorld,
    private readonly switches: Switches,
  ) {}

  /** Whether the letter went on with a code: then it does nothing else. */
  type(letter: string): boolean {
    const isPart = Object.keys(CODES).some((code) => {
      const begun = [...code].findIndex(
        (next, at) => at >= BEGUN && next === letter && this.typed.endsWith(code.slice(0, at)),
      )
      return begun >= 0
    })
    this.typed = (this.typed + letter).slice(-LONGEST)
    const [, work] = Object.entries(CODES).find(([code]) => this.typed.endsWith(code)) ?? []
    if (!work) return isPart
    this.typed = ''
    this.world.kept.run.cheated = true
    this.world.say(work(this.world, this.switches))
    return true
  }
}
