import type { WalletGroup } from '#common/types/facade.ts'
import type { MazeRun } from './run.ts'

/** Where a player died, relative to the middle of the room, and their last words. */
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

/** The functions of the wallet that the maze needs. Only the app on a computer can sign runs. */
interface MazeWallet extends Partial<Pick<WalletGroup, 'signRecord' | 'identityAddress'>> {
  signMazeRun?(report: MazeRunReport): Promise<object>
}

export const mazeWallet = (): MazeWallet => globalThis.window?.quenrix?.wallet ?? {}
