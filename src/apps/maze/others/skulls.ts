// The skulls of players who died in the maze, with their last words.
import { count, line, listOf, MISFIT, maybe, number, or, type Read, record, type Shape, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { addByHeight } from '../layout/by-height.ts'
import { roomCentre } from '../layout/ground/grid.ts'
import type { MazePart, MazeWorld } from '../world.ts'

const NAME = 40
const SAID = 80
const TALL = 1.5
const NEAR = 13

const Row = record({
  addr: words,
  /** When the player died, in unix seconds. */
  t: number,
  district: count,
  /** Where the player died, relative to the middle of the room. */
  dx: or(number, 0),
  dz: or(number, 0),
  furthest: or(count, 0),
  kills: or(count, 0),
  shots: or(count, 0),
  seconds: or(count, 0),
  message: or(line(SAID), ''),
  name: maybe(line(NAME)),
  handle: maybe(line(NAME)),
  number: maybe(count),
})
const Skulls: Shape<SkullRow[]> = (answer) => {
  const read = record({ skulls: listOf(Row) })(answer)
  return read === MISFIT ? [] : read.skulls
}

export type SkullRow = Read<typeof Row>

export interface Skull {
  readonly row: SkullRow
  readonly height: number
  readonly x: number
  readonly z: number
  /** Height of the floor under the skull. */
  readonly lift: number
}

/** Places one skull for each player, at the place of their latest death. */
export function laySkulls({ maze, ground }: Pick<MazeWorld, 'maze' | 'ground'>, rows: readonly SkullRow[]) {
  const last = new Map<string, SkullRow>()
  for (const row of rows) if (row.t >= (last.get(row.addr)?.t ?? row.t)) last.set(row.addr, row)
  const skulls = new Map<number, Skull[]>()
  for (const row of last.values()) {
    const room = maze.rooms.get(row.district)
    if (!room) continue
    const centre = roomCentre(room)
    const x = centre.x + row.dx
    const z = centre.z + row.dz
    addByHeight(skulls, { row, height: row.district, x, z, lift: ground.floorAt(x, z) })
  }
  return skulls
}

export class SkullsAround implements MazePart {
  /** The nearest skull; null if none is near enough to show its last words. */
  near: SkullRow | null = null
  private isOpen = true

  constructor(private readonly world: MazeWorld) {
    void this.read()
  }

  step(): void {
    const { inSight, player, skulls } = this.world
    let least = NEAR
    let near: Skull | null = null
    for (const height of inSight) {
      for (const skull of skulls.get(height) ?? []) {
        this.world.show('deco-bones', skull.x, skull.lift, skull.z, TALL)
        const away = Math.hypot(skull.x - player.x, skull.z - player.z)
        if (away >= least) continue
        least = away
        near = skull
      }
    }
    this.near = near?.row ?? null
  }

  /** Reads the skulls again after the player's death was reported, so that the player's own skull is included. */
  restart(): void {
    void this.world.endTold.then(() => this.read())
  }

  end(): void {
    this.isOpen = false
  }

  private async read(): Promise<void> {
    const rows = await askReader('/api/maze/skulls', Skulls, { first: true }).catch(() => null)
    if (!rows || !this.isOpen) return
    const { skulls } = this.world
    skulls.clear()
    for (const [height, fallen] of laySkulls(this.world, rows)) skulls.set(height, fallen)
  }
}
