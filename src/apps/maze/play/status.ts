// The texts and numbers that the screen shows during play.
import { ammoMax } from '#games/arms/carry.ts'
import { weaponById } from '#games/arms/weapons.ts'
import type { StatusBarState } from '#games/first-person/bar/status-bar.tsx'
import { CELL_SIZE, toCell } from '../layout/ground/grid.ts'
import type { MazeDistrict } from '../layout/types.ts'
import type { SkullRow } from '../others/skulls.ts'
import type { MazeBest } from '../runs/storage.ts'
import type { MazeWorld } from '../world.ts'

export interface HudState {
  /** Where the player is, for example "District 57 · barren peak". */
  readonly place: string
  /**
   * The progress since the maze was opened, and how many other people are here, for example "12 districts · 31 out ·
   * 14m · 2 others".
   */
  readonly tally: string
  readonly bar: StatusBarState
  /** The skull that lies nearby. */
  readonly skull: SkullRow | null
}

export function barOf({ kept, boosts, opened }: MazeWorld, face: string): StatusBarState {
  const { carry } = kept
  const { ammo } = weaponById(carry.current)
  return {
    health: Math.ceil(carry.health),
    armor: carry.armor,
    weapon: carry.current,
    face,
    ammo: ammo && (carry.ammo[ammo] ?? 0),
    ammoKind: ammo,
    max: ammo && ammoMax(carry, ammo),
    boosts: [...boosts].map(([id, left]) => ({ id, left: Math.ceil(left) })).sort((a, b) => b.left - a.left),
    key: [...opened.keys.values()].at(-1) ?? null,
  }
}

const placeName = ({ height, terrain }: MazeDistrict): string =>
  height === 0 ? 'Genesis' : `District ${height}${terrain ? ` · ${terrain}` : ''}`

/** Counts how far the player has come since the maze was opened. */
export class Tally {
  private readonly visited = new Set<number>()
  private seconds = 0
  private far = 0
  private walked = 0
  place = 'Genesis'

  constructor(private readonly world: MazeWorld) {}

  step(dt: number): void {
    this.seconds += dt
    const { player, maze } = this.world
    this.far = Math.max(this.far, Math.round(Math.hypot(player.x, player.z) / CELL_SIZE))
    this.walked += Math.hypot(player.vx, player.vz) * dt
    const { district } = maze.grid.at(toCell(player.x), toCell(player.z))
    if (!district) return
    this.visited.add(district.height)
    this.place = placeName(district)
  }

  /** Returns the length of this visit and the player's progress in whole numbers. */
  get marks(): MazeBest {
    const { seconds, visited, far, walked } = this
    return { minutes: Math.floor(seconds / 60), districts: visited.size, far, walked: Math.round(walked) }
  }

  toString(): string {
    const { districts, far, minutes } = this.marks
    return `${districts} district${districts === 1 ? '' : 's'} · ${far} out · ${minutes}m`
  }
}
