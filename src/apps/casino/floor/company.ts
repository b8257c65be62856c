// The other people on a floor: where the room last reported them, and how their figures get there.
import { personLabel } from '#games/rooms/people.ts'
import type { FloorPerson } from '../draw/floors/scene.ts'
import type { Facing } from '../draw/people/men.ts'
import { isSameTile, type Tile, tileAt } from './map.ts'
import type { FloorThing } from './records.ts'
import { Stride } from './stride.ts'

export const FACINGS: readonly Facing[] = ['down', 'right', 'up', 'left']

/** What a room reports about a person. Places are in tiles. */
export interface Report {
  readonly id: string
  readonly x: number
  readonly z: number
  readonly yaw: number
  readonly anim: string
  readonly name: string | null
  readonly number: number | null
}

interface Other {
  readonly id: string
  readonly look: number
  readonly stride: Stride
  x: number
  y: number
  report: Report
  seen: number
}

/**
 * Chooses a person's look by their number or, without one, by their id, so that they look the same to everybody else.
 */
export function lookOfPerson({ id, number }: Pick<Report, 'id' | 'number'>): number {
  let h = 7
  for (const letter of (number === null ? id : `#${number}`).split('')) h = (h * 31 + letter.charCodeAt(0)) >>> 0
  return h % 6
}

/** People who have not been reported for this long have left. */
const GONE_MS = 4000
/** People who are farther than this many pixels from their new place appear there at once, instead of walking. */
const JUMP = 64

const target = ({ report }: Other) => [report.x * 16, report.z * 16] as const

export class Company {
  private others = new Map<string, Other>()

  get count(): number {
    return this.others.size
  }

  clear(): void {
    this.others = new Map()
  }

  hear(reports: readonly Report[], me: string | null, now: number): void {
    for (const report of reports) {
      if (report.id === me) continue
      const known = this.others.get(report.id)
      if (known) Object.assign(known, { report, seen: now })
      else {
        const place = { x: report.x * 16, y: report.z * 16 }
        const other = { id: report.id, look: lookOfPerson(report), stride: new Stride(), ...place, report, seen: now }
        this.others.set(report.id, other)
      }
    }
    for (const { id, seen } of [...this.others.values()]) if (now - seen > GONE_MS) this.others.delete(id)
  }

  leave(id: string): void {
    this.others.delete(id)
  }

  step(seconds: number): void {
    for (const other of this.others.values()) {
      const [x, y] = target(other)
      const away = Math.hypot(x - other.x, y - other.y)
      const part = away > JUMP ? 1 : Math.min(1, 9 * seconds)
      other.x += (x - other.x) * part
      other.y += (y - other.y) * part
      if (away > 0.6 && other.report.anim !== 'sit') other.stride.walk(seconds)
      else other.stride.stand()
    }
  }

  /** Whether another person sits or plays at this thing. */
  isAt({ spot }: FloorThing): boolean {
    return spot !== undefined && this.hasTaken(spot)
  }

  /**
   * Whether another person sits or plays on this tile. If `before` is given, only people whose id sorts before it
   * count.
   */
  hasTaken(tile: Tile, before?: string): boolean {
    return [...this.others.values()].some(
      (other) =>
        other.report.anim === 'sit' &&
        isSameTile(tileAt(...target(other)), tile) &&
        (before === undefined || other.id < before),
    )
  }

  people(): FloorPerson[] {
    return [...this.others.values()].map(({ id, look, x, y, stride, report }) => ({
      id,
      look,
      x,
      y,
      facing: FACINGS[((Math.round(report.yaw) % 4) + 4) % 4] ?? 'down',
      step: stride.step,
      frame: stride.frame,
      seated: report.anim === 'sit',
      label: floorPersonLabel(report).toUpperCase(),
    }))
  }
}

/** "Ann", "#12" or "Someone". */
export const floorPersonLabel = ({ name, number }: { name: string | null; number: number | null }): string =>
  name || number !== null ? personLabel({ name, number: name ? null : number }) : 'Someone'
