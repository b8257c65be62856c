import type { MasterWallet } from '../master-wallet.ts'

const SLICE = 100

/**
 * Reads the history of each address that has not been read yet. This only runs once while the wallet is open, unless
 * some addresses could not be read: then the next call tries those again.
 */
export function actSweepAll(wallet: MasterWallet): Promise<void> {
  wallet.actSweeping ??= sweep(wallet)
  return wallet.actSweeping
}

async function sweep(wallet: MasterWallet): Promise<void> {
  const unread = wallet.allAddresses().filter((address) => !wallet.actAddrs.has(address))
  let isWhole = true
  for (let at = 0; at < unread.length; at += SLICE)
    // If these addresses can't be read, go on with the others.
    await wallet.actReadLatest(unread.slice(at, at + SLICE), 'later').catch(() => {
      isWhole = false
    })
  if (isWhole) wallet.actSweptAll = true
  else wallet.actSweeping = null
}
