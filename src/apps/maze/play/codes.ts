// Cheat codes that players can type. A run in which one was typed is not ranked.
import { fullCarry } from '#games/arms/carry.ts'
import { BOOSTS } from '#games/arms/supplies.ts'
import { faceGrin } from '#games/first-person/bar/face.ts'
import type { MazeWorld } from '../world.ts'

/** Turns special modes on or off. Each function returns whether the mode is on now. */
interface Switches {
  god(): boolean
  ghost(): boolean
}

/** The codes and what they do. Each function returns what to tell the player. */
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
/** How many letters at the start of a code also do what their keys usually do. */
const BEGUN = 2

export class Codes {
  private typed = ''

  constructor(
    private readonly world: MazeWorld,
    private readonly switches: Switches,
  ) {}

  /**
   * Call this when a letter is typed. Returns true from the third letter of a code on. The usual action of the letter's
   * key must then be left out.
   */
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
