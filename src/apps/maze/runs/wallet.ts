import type { WalletGroup } from '#common/types/facade.ts'
import type { MazeRun } from './run.ts'

/** Where a player died, counted from the middle of the district's room, and what they had to say. */
export interface RunDeath {
  readonly district: number
  readonly dx: number
  readonly dz: number
  readonly message: string
}

export interface MazeRunReport
  extends Pick<MazeRun, 'startedAt' | 'furthest' | 'district' | 'kills' | 'damage' | 'shots' | 'cheated'> {
  readonly died?: RunDeath
  readonly deaths: number
}

/** What the maze uses of the wallet. Only the app on a computer can sign runs. */
interface MazeWallet extends Partial<Pick<WalletGroup, 'signRecord' | 'identityAddress'>> {
  signMazeRun?(report: MazeRunReport): Promise<object>
}

export const mazeWallet = (): MazeWallet => globalThis.window?.quenrix?.wallet ?? {}
