// Reads the land's districts and builds the maze from them, in steps that keep the page responsive.
import { breather } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { District } from '#games/land/district.ts'
import { PAGE, surveyPage } from '#games/land/survey.ts'
import { buildMaze } from '../layout/build.ts'
import { ROOMS_MAX } from '../layout/ground/place-rooms.ts'
import type { Maze, MazeDistrict } from '../layout/types.ts'

/** The only district of the maze if the land can't be read or has no districts. */
const GENESIS: MazeDistrict = { height: 0, hash: '0'.repeat(64), terrain: 'grassland', parcels: 1 }

export interface LoadedMaze {
  readonly maze: Maze
  /** Whether the maze was built from the land's districts. Otherwise, it only has one room. */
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

/** Loads the maze. Returns null if `isOn` returns false before it is finished. */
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
