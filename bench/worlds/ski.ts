// A long run down the slope: each step also lays out the course that comes into reach.
import { CourseCells } from '#games/ski/course-cells.ts'
import { newSkier } from '#games/ski/skier.ts'
import { stepSkier } from '#games/ski/step.ts'
import { districtOf } from '../../network/services/reader/apps/land/survey.ts'
import { calmest, type Figure } from '../measure.ts'

/** Ten minutes of frames. */
const FRAMES = 36_000
const VIEW = 370
/** How many times as long a slow phone takes. */
const SLOWED_DOWN = 4

/** Milliseconds that a step takes: all but the slowest thousandth stay under it. */
function slowStep(): number {
  const skier = newSkier(0)
  const cells = new CourseCells((district) => districtOf({ hashAt: () => null }, district))
  const times: number[] = []
  for (let frame = 0; frame < FRAMES; frame++) {
    skier.dir = (frame >> 6) % 3 ? 1 : -1
    const began = performance.now()
    stepSkier(skier, 1 / 60, (district, column) => cells.at(district, column, skier.y - 0.3 * VIEW, VIEW), VIEW)
    times.push(performance.now() - began)
  }
  times.sort((a, b) => a - b)
  return times[Math.floor(0.999 * FRAMES)] ?? Number.POSITIVE_INFINITY
}

export const skiing = {
  name: 'the ski run on a slow phone',
  measure: async (): Promise<Figure[]> => [
    { what: 'a step', value: SLOWED_DOWN * (await calmest(async () => slowStep())), atMost: 1, unit: 'ms' },
  ],
}
