// Turns the land's districts into a maze, while the page goes on drawing.
import { breather } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { District } from '#games/land/district.ts'
import { PAGE, surveyPage } from '#games/land/survey.ts'
import { buildMaze } from '../layout/build.ts'
import { ROOMS_MAX } from '../layout/ground/place-rooms.ts'
import type { Maze, MazeDistrict } from '../layout/types.ts'

/** The only district if the land can't be read. */
const GENESIS: MazeDistrict = { height: 0, hash: '0'.repeat(64), terrain: 'grassland', parcels: 1 }

export interface LoadedMaze {
  readonly maze: Maze
  /** Whether the maze was made of the land's districts, not of Genesis alone. */
  readonly isWhole: boolean
  /** What to tell the player; null if there is nothing to tell. */
  readonly note: string | null
}

async function readDistricts(): Promise<District[]> {
  const districts = new Map<number, District>()
  for (let first = 0; first < ROOMS_MAX; first += PAGE) {
    const page = await surveyPage(hosts.reader, first)
    const end = page.surveyedUpTo ?? Number.POSITIVE_INFINITY
    for (const district of page.districts)
      if (district.height < end && !districts.has(district.height)) districts.set(district.height, district)
    if (page.districts.length < PAGE || first + PAGE >= end) break
  }
  return [...districts.values()].sort((a, b) => a.height - b.height)
}

/** Returns null if `isOn` turned false in the meantime. */
export async function loadMaze(isOn: () => boolean): Promise<LoadedMaze | null> {
  const read = await readDistricts().catch(() => null)
  const isWhole = read !== null && read.length > 0
  const building = buildMaze(isWhole ? read : [GENESIS])
  const breathe = breather()
  while (isOn()) {
    const step = building.next()
    if (step.done) {
      return { maze: step.value, isWhole, note: read ? null : 'Velmora is not answering, so these walls are bare.' }
    }
    await breathe()
  }
  return null
}
