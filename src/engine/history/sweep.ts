import type { MasterWallet } from '../master-wallet.ts'

const SLICE = 100

/** Looks at every address once, behind the first page; there is one sweep for as long as the wallet is open. */
export function actSweepAll(wallet: MasterWallet): Promise<void> {
  wallet.actSweeping ??= sweep(wallet)
  return wallet.actSweeping
}

async function sweep(wallet: MasterWallet): Promise<void> {
  const unread = wallet.allAddresses().filter((address) => !wallet.actAddrs.has(address))
  for (let at = 0; at < unread.length; at += SLICE)
    // What one slice cannot read, a later page may.
    await wallet.actReadLatest(unread.slice(at, at + SLICE), 'later').catch(() => {})
  wallet.actSweptAll = true
}
