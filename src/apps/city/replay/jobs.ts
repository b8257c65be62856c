// The long replays, by the names under which a worker does them.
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

/** What a worker is asked, one job in its life. */
export interface Asked<Name extends keyof Jobs = keyof Jobs> {
  name: Name
  given: Parameters<Jobs[Name]>
}

export const runJob = <Name extends keyof Jobs>({ name, given }: Asked<Name>): ReturnType<Jobs[Name]> =>
  JOBS[name](...given)
