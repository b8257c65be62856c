// Keeps the parts of the slope that have been laid out, so that they don't change in front of the skier.
import { cellFeatures, DISTRICT } from './course.ts'
import type { CourseFeature } from './features.ts'
import type { LandBelow } from './ground.ts'

/** Returns the things that stand in a column of a district. */
export type FeaturesAt = (district: number, column: number) => readonly CourseFeature[]

interface Cell {
  /** Whether the district's record was known when the cell was laid out. */
  readonly known: boolean
  readonly features: readonly CourseFeature[]
}

const MOST = 6_000
const DROPPED = 2_000
/**
 * Only districts that begin further below the top of the view than this may still change, so that the skier sees no
 * change. In heights of the view.
 */
const SETTLED_WITHIN = 1.5

export class CourseCells {
  readonly #cells = new Map<string, Cell>()
  readonly #landAt: (district: number) => LandBelow

  constructor(landAt: (district: number) => LandBelow) {
    this.#landAt = landAt
  }

  get size(): number {
    return this.#cells.size
  }

  /**
   * Returns what stands in one column of a district. `viewTop` is the upper edge of the view. If the district's record
   * arrives late, the column is laid out again only if it is still far below.
   */
  readonly at = (district: number, column: number, viewTop: number, viewHeight: number): readonly CourseFeature[] => {
    const key = `${district}:${column}`
    const cell = this.#cells.get(key)
    if (cell && (cell.known || DISTRICT * district - viewTop < SETTLED_WITHIN * viewHeight)) return cell.features
    const land = this.#landAt(district)
    if (cell && !land) return cell.features
    const features = cellFeatures(district, column, land)
    this.#cells.set(key, { known: land !== null, features })
    if (this.#cells.size > MOST) for (const old of [...this.#cells.keys()].slice(0, DROPPED)) this.#cells.delete(old)
    return features
  }

  clear(): void {
    this.#cells.clear()
  }
}
