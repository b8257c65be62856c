// What lives from unlock to lock. There is one for the page, and only the facade's own files touch it.
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

export const session = {
  /** The unlocked wallet. */
  engine: null as MasterWallet | null,
  /** What the wallet file is sealed with at every save. */
  password: null as string | null,
}

export const isUnlocked = (): boolean => session.engine !== null

/** The unlocked wallet; throws while locked. */
export function requireWallet(): MasterWallet {
  if (!session.engine) throw new Failure('locked', 'The wallet is locked.')
  return session.engine
}

/** Whether work that began with this wallet may still speak for the page after a wait. */
export const stillOpen = (engine: MasterWallet): boolean => session.engine === engine
