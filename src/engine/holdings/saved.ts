// Restores the lists of what the wallet held when its file was saved.
import type { HeldLock } from '#common/types/wallet.ts'
import type { WalletSnapshot } from '#common/types/wallet-file.ts'
import { listOf } from '../contents/saved-rows.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { write } from './write.ts'

/**
 * Call this once `wallet.sources` is filled: shared locks whose source is not among them are
 * dropped, and with no sources `held` would end up empty.
 */
export function restoreLists(wallet: MasterWallet, saved: WalletSnapshot): void {
  write(wallet, {
    utxos: listOf(saved.utxos),
    ordinals: listOf(saved.ordinals),
    tokens: listOf(saved.tokens),
    unknown: listOf(saved.unknown),
    sigils: listOf(saved.sigils),
    collections: listOf(saved.collections),
    protectedSet: new Set(listOf(saved.protectedOutpoints)),
    held: heldByAddress(listOf(saved.held), new Set(wallet.sources.map(({ id }) => id))),
  })
}

/**
 * Two locks at one address become one entry with both, in saved order. Copying the fields by name
 * leaves behind anything else the file had in a row.
 */
function heldByAddress(locks: readonly HeldLock[], sourceIds: ReadonlySet<string>): Map<string, HeldLock[]> {
  const held = new Map<string, HeldLock[]>()
  for (const lock of locks) {
    if (!isHeldLock(lock) || !sourceIds.has(lock.sourceId)) continue
    const { address, sourceId, sats, coins, m, n, mine, script } = lock
    held.set(address, [...(held.get(address) ?? []), { address, sourceId, sats, coins, m, n, mine, script }])
  }
  return held
}

/**
 * The null check must come first, since reading a field of null throws. `Number.isFinite` converts
 * nothing, so the text "2" fails as a number here, and so does a field that is absent.
 */
const isHeldLock = (lock: HeldLock | null): lock is HeldLock =>
  lock !== null &&
  [lock.address, lock.sourceId, lock.script].every((text) => typeof text === 'string') &&
  [lock.sats, lock.coins, lock.m, lock.n, lock.mine].every(Number.isFinite)
