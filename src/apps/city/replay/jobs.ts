// The long replays that a worker can do, by name.
import { verifyRaid } from '../army/verify.ts'
import { cityFromLog, replaySaves } from '../sim/saved/replay.ts'

export interface Jobs {
  replaySaves: typeof replaySaves
  cityFromLog: typeof cityFromLog
  verifyRaid: typeof verifyRaid
}

const JOBS: { [Name in keyof Jobs]: (...given: Parameters<Jobs[Name]>) => ReturnType<Jobs[Name]> } = {
  replaySaves,
  cityFromLog,
  verifyRaid,
}

/** What a worker is asked to do. Each worker does one job. */
export interface Asked<Name extends keyof Jobs = keyof Jobs> {
  name: Name
  given: Parameters<Jobs[Name]>
}

export const runJob = <Name extends keyof Jobs>({ name, given }: Asked<Name>): ReturnType<Jobs[Name]> =>
  JOBS[name](...given)
