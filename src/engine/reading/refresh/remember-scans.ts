/*
 * Books the asset results of a pass into the wallet's maps. Failed results are dropped first, so
 * their addresses keep their entries in `listed` and `touched`. Times are noted as the start of
 * the pass, not its end, so that a change during the pass still counts as newer.
 */
import { QUICK_LOOK_MIN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/** Keeps what a pass learned about asset lists: how long they are, and when they were read. */
export function rememberScans(wallet: MasterWallet, pass: ReadPass): void {
  const { started, deltas, read, funded, noRows } = pass
  const results = [...pass.results].filter(([, result]) => !result.failed)
  const whole = new Set<string>()
  for (const [address, result] of results) {
    const listed = wallet.listed.get(address)
    // A delta only corrects the total of an entry that exists. Its `at` and `more` stay, and the
    // marks cleared below for whole reads stay too.
    if (deltas.has(address)) {
      if (listed) wallet.listed.set(address, { ...listed, total: result.total })
      continue
    }
    whole.add(address)
    const { total } = result
    if (result.hasMore) wallet.listed.set(address, { total, at: started, more: true })
    else if (total >= QUICK_LOOK_MIN) wallet.listed.set(address, { total, at: started })
    else wallet.listed.delete(address)
    wallet.cut.delete(address)
    wallet.oddTouch.delete(address)
    wallet.headDue.delete(address)
    wallet.unasked.delete(address)
  }
  for (const [outpoint, address] of wallet.askAgain) if (whole.has(address)) wallet.askAgain.delete(outpoint)

  if (!noRows) {
    for (const address of read) {
      if (funded.has(address)) wallet.assetAt.delete(address)
      else wallet.coinScans.delete(address)
    }
    for (const [address] of results) if (!funded.has(address)) wallet.assetAt.set(address, started)
  }
  // A touch later than the start stays, because the address may have been read before it happened.
  for (const [address] of results) if ((wallet.touched.get(address) ?? 0) <= started) wallet.touched.delete(address)
}
