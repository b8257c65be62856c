// The open wallet, and what belongs to it until the lock. There is only one session, and only the facade uses it.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { QuenrixBRC100Wallet } from './app-wallet/app-wallet.ts'
import type { PermissionManager } from './app-wallet/permissions/manager.ts'
import type { YoursBridge } from './app-wallet/yours/bridge.ts'

export const session = {
  /** The unlocked wallet. */
  engine: null as MasterWallet | null,
  /** What the wallet file is sealed with at every save. */
  password: null as string | null,
  /** Ends what goes on by itself while the wallet is open. */
  endWork: () => {},
  /** What web pages may do. */
  permissions: null as PermissionManager | null,
  /** One entry for each identity that pages or payment clients have used since the unlock. */
  doors: [] as Doors[],
}

/**
 * The wallet of one identity for web pages and payment clients, and the bridge for pages that were written for the
 * Yours wallet. `yours` is null until such a page calls.
 */
export interface Doors {
  rootKey: Bytes
  appWallet: QuenrixBRC100Wallet
  yours: YoursBridge | null
}

export const isUnlocked = (): boolean => session.engine !== null

/** The unlocked wallet; throws while locked. */
export function requireWallet(): MasterWallet {
  if (!session.engine) throw new Failure('locked', 'The wallet is locked.')
  return session.engine
}

/** The private key of the identity in use. Throws while the wallet is locked, or if no wallet has an identity. */
export function requireIdentityKey(): Bytes {
  if (!session.engine?.identitySource()) throw new Failure('locked', 'unlock first')
  return session.engine.identityRootKey()
}

/** Whether this wallet is still the open one. Work that began with it must check this again after every wait. */
export const stillOpen = (engine: MasterWallet): boolean => session.engine === engine
