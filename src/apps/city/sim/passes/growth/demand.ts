// How much room for residents and jobs the city wants, and how much of it may be started this month.
import { isNewCharter } from '../../city.ts'
import { DEFAULT_TAX } from '../../rules/money.ts'
import {
  COMMERCE_PER_100,
  COMMUTE_JOBS,
  COMMUTER_WORKERS,
  EDGE_COMMERCE,
  EDGE_INDUSTRY,
  EDUCATION_PULL,
  FLIGHT_FROM,
  INDUSTRY_PER_100,
  JOB_ROOM,
  QUALITY_PULL,
  ROOM_BASE,
  ROOM_RATE,
  TAX_DEMAND_STEP,
  TAX_PULL_STEP,
  WORKER_SHARE,
} from '../../rules/tuning.ts'
import { classKey } from '../../rules/zones.ts'
import type { CityState } from '../../state.ts'

/**
 * Compares the people and jobs that the city wants with the capacity it has, for each of the three
 * classes. A census of the buildings feeds the wanted amounts, and these feed the demand, the room
 * for new construction and the percentages to which buildings fill. Last month's demand is carried
 * into the new one, while room is set afresh. The steps build on each other: room for jobs needs
 * room for residents, and the wanted industry needs the idle workers.
 */
const MOST_DEMAND = 2_000

const clampDemand = (value: number): number => Math.trunc(Math.max(-MOST_DEMAND, Math.min(MOST_DEMAND, value)))

/**
 * The gap counts relative to the size of the city. The floor of 600 dampens tiny towns: wanting
 * 300 with no capacity gives 1500, where dividing by 300 would hit the limit.
 */
const demandSwing = (want: number, capacity: number) =>
  clampDemand((3_000 * (want - capacity)) / Math.max(want + capacity, 600))

/** Quality of life from 0 to 255: services nearby raise it, crime and smoke lower it. */
function serviceQuality({ stats: { cover, avg } }: CityState): number {
  // Five covers of 60 add up to 300, which gives 153. Crime of 40 and pollution of 20 then take
  // off 30, leaving 123.
  const covered = cover.police + cover.fire + cover.health + cover.education + cover.parks
  // These are fractions, so the order of the steps matters.
  const quality = (covered * 255) / 500 - avg.crime / 2 - avg.pollution / 2
  return Math.max(0, Math.min(255, Math.trunc(quality)))
}

const share = (amount: number, percent: number) => Math.floor((amount * percent) / 100)

interface Census {
  /**
   * By class: residents or filled jobs (`used`), and how many there is room for (`held`), also in unfinished buildings.
   */
  used: Record<'r' | 'c' | 'i', number>
  held: Record<'r' | 'c' | 'i', number>
  /** Capacity of finished buildings. */
  homes: number
  /**
   * Commerce and industry together, since both draw on the same workers.
   */
  jobs: number
}

function countPeople({ buildings }: CityState): Census {
  const used = { r: 0, c: 0, i: 0 }
  const held = { r: 0, c: 0, i: 0 }
  let homes = 0
  let jobs = 0
  for (const { z, state, occ, cap } of buildings) {
    // Unfinished buildings count towards `held`, or the same want would be met again while they
    // are going up. Empty and ruined ones count for nothing.
    if (!z || (state !== 'ok' && state !== 'up')) continue
    const key = classKey(z)
    used[key] += occ
    held[key] += cap
    if (state === 'ok' && key === 'r') homes += cap
    else if (state === 'ok') jobs += cap
  }
  return { used, held, homes, jobs }
}

export function demandPass(state: CityState): void {
  const { stats, era, ordinances, demand, mood, buildings } = state
  const { used, held, homes, jobs } = countPeople(state)
  // A set of kinds, so a second stadium or depot adds no further bonus.
  const standing = new Set(buildings.filter((one) => one.z === 0 && one.state === 'ok').map(({ kind }) => kind))
  const [taxR, taxC, taxI] = state.tax
  const { ways } = stats
  const pop = used.r
  const workers = share(pop, WORKER_SHARE)
  const commuteJobs = share(ways * COMMUTE_JOBS[era], standing.has('depot') ? 125 : 100)
  const idle = Math.max(0, workers - used.c - used.i - commuteJobs)
  const quality = serviceQuality(state)
  const qualityPull = QUALITY_PULL.floor + Math.floor((quality * QUALITY_PULL.span) / 255)
  const educationPull = EDUCATION_PULL.floor + share(stats.cover.education, EDUCATION_PULL.span)
  const taxPull = (rate: number) => 100 + (DEFAULT_TAX - rate) * TAX_PULL_STEP

  // The reverse of the step from residents to workers: how many residents it takes to staff these
  // jobs.
  let wantR = Math.floor(((held.c + held.i + commuteJobs) * 100) / WORKER_SHARE)
  wantR = share(share(wantR, taxPull(taxR)), qualityPull)
  // Boredom of 60 and unrest of 60 take off 10 each, leaving 80 percent. Bad mood can at most
  // halve the want.
  if (mood) wantR = share(wantR, Math.max(50, 100 - Math.floor(mood.bore / 6) - (Math.max(0, mood.unrest - 40) >> 1)))
  // Keeps an empty city attractive, as it has no jobs yet that could draw anyone.
  wantR = Math.max(300, wantR)

  let wantC = share(pop, COMMERCE_PER_100[era]) + ways * EDGE_COMMERCE[era]
  if (ordinances.includes('tourism')) wantC = share(wantC, 112)
  if (ordinances.includes('parking')) wantC = share(wantC, 95)
  if (standing.has('stadium')) wantC += 150
  if (standing.has('concert')) wantC += 200
  if (standing.has('airport')) wantC = share(wantC, 115)
  if (isNewCharter(state)) wantC += Math.floor((stats.visitors ?? 0) / 10)
  wantC = share(share(wantC, taxPull(taxC)), educationPull)

  // Flat amounts are summed before the percentages below, so those scale all of them. Changing the
  // order changes the result, also because each step rounds down.
  let wantI = ways * EDGE_INDUSTRY[era] + share(pop, INDUSTRY_PER_100[era]) + Math.floor(idle / 3)
  if (standing.has('depot')) wantI = share(wantI, 120)
  if (standing.has('campus')) wantI = share(wantI, 115)
  if (ordinances.includes('cleanair')) wantI = share(wantI, 90)
  wantI = share(wantI, taxPull(taxI))
  if (era >= 2) wantI = share(wantI, educationPull)

  // Averaging with the last value smooths jumps. At the default tax, a steady swing of 1500 takes
  // demand from 0 to 750, then to 1125.
  const next = (last: number, want: number, capacity: number, tax: number) =>
    clampDemand((last + demandSwing(want, capacity) + (DEFAULT_TAX - tax) * TAX_DEMAND_STEP) / 2)
  demand.r = next(demand.r, wantR, held.r, taxR)
  demand.c = next(demand.c, wantC, held.c, taxC)
  demand.i = next(demand.i, wantI, held.i, taxI)

  // Quality scales the growth rate from 60 at worst to 140 at best.
  const rate = ROOM_RATE[era] * (60 + Math.floor((quality * 80) / 255))
  const roomR = ROOM_BASE[era] + Math.floor((held.r * rate) / 100_000_000)
  const jobRoom = (capacity: number, per100: number) =>
    JOB_ROOM.base + Math.floor((capacity * JOB_ROOM.per1000) / 1_000) + share(roomR, per100)
  // Room is the unmet want, but no more than the month's allowance. Zone growth uses it up as it
  // starts buildings, and it may fall below 0 there until the next run replaces it.
  state.room = {
    r: Math.max(0, Math.min(wantR - held.r, roomR)),
    c: Math.max(0, Math.min(wantC - held.c, jobRoom(held.c, COMMERCE_PER_100[era]))),
    i: Math.max(0, Math.min(wantI - held.i, jobRoom(held.i, INDUSTRY_PER_100[era]))),
  }

  const unrest = mood?.unrest ?? 0
  // The percentage of finished homes that the wanted residents would fill. The divisor is at least
  // 1, so a city without homes does not divide by zero.
  const filled = Math.min(100, Math.floor((wantR * 100) / Math.max(1, homes)))
  // Each point of unrest above the threshold drives away two percent.
  const staying = unrest > FLIGHT_FROM ? 100 - (unrest - FLIGHT_FROM) * 2 : 100
  state.homes = Math.max(30, Math.min(filled, staying))
  const hands = workers + ways * COMMUTER_WORKERS[era]
  // Jobs fill evenly across the city: 300 hands for 400 jobs make 75 percent. The value stays
  // between 10 and 100.
  state.labor = Math.max(10, Math.min(100, Math.floor((hands * 100) / Math.max(1, jobs))))

  const capacity = { capR: held.r, capC: held.c, capI: held.i }
  const want = { r: wantR, c: wantC, i: wantI }
  Object.assign(stats, { pop, jobsC: used.c, jobsI: used.i, workers, ...capacity, idle, want })
}
