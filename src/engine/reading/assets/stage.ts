// The second half of a read of the chain: pieces, tokens and other assets.
import { ensureOpen } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { type ReadPass, sinceStart } from '../pass.ts'
import { capDeposits } from './due-scans.ts'
import { resultAt } from './holdings.ts'
import { headReads, quickLooks } from './quick-looks.ts'
import { countTokens } from './tokens/counts.ts'

/**
 * Reads the asset lists that are due, each in the cheapest way that works, and shows the assets. `keyed` are those of
 * the pass's addresses that belong to a wallet.
 */
export async function assetStage(wallet: MasterWallet, pass: ReadPass, keyed: readonly string[]): Promise<void> {
  ensureOpen(wallet)
  try {
    await readDue(wallet, pass, keyed)
    await wallet.settleAssets(keyed, pass)
  } finally {
    wallet.readingNow = ''
  }
  pass.assetsIn = true
  pass.ms.assets = sinceStart(pass)
  pass.onUpdate?.()
}

async function readDue(wallet: MasterWallet, pass: ReadPass, keyed: readonly string[]): Promise<void> {
  const unread = pass.later.filter((address) => !resultAt(pass, address) || pass.deltas.has(address))
  const due = capDeposits(wallet, [...unread, ...wallet.needsAssetScan(keyed, pass)], pass)
  const without = (addresses: readonly string[], taken: readonly string[]): string[] => {
    const isTaken = new Set(taken)
    return addresses.filter((address) => !isTaken.has(address))
  }
  const huge = without(wallet.hugeDue(keyed, pass), [...due, ...pass.results.keys()])
  countTokens(wallet, pass, [...due, ...huge, ...pass.results.keys()])

  wallet.readingNow = 'looks'
  const left = await quickLooks(wallet, due, pass)
  const isKeyed = new Set(keyed)
  const headDue = [...wallet.headDue.keys()].filter((address) => isKeyed.has(address) && wallet.hugeList(address))
  const whole = await headReads(wallet, [...left, ...without(headDue, [...left, ...huge])], pass)

  wallet.readingNow = 'lists'
  await wallet.scanAssets([...whole, ...huge], pass, true)
  for (const address of [...without(due, left), ...pass.later.filter((one) => resultAt(pass, one))])
    noteRead(wallet, pass, address)
}

/** Notes that the assets of an address need not be looked at again for a while. */
function noteRead(wallet: MasterWallet, { started, funded }: ReadPass, address: string): void {
  wallet.assetsUnread.delete(address)
  const scan = wallet.coinScans.get(address)
  if (scan) wallet.coinScans.set(address, { ...scan, assetsAt: started })
  else if (!funded.has(address)) wallet.assetAt.set(address, started)
}
