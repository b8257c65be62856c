import type { MasterWallet } from '../master-wallet.ts'

const SLICE = 100

/**
 * Reads the history of each address that has not been read yet, even of those that are added while it runs. If some
 * could not be read, the next call tries them again.
 */
export function actSweepAll(wallet: MasterWallet): Promise<void> {
  wallet.actSweeping ??= sweep(wallet).finally(() => {
    wallet.actSweeping = null
  })
  return wallet.actSweeping
}

async function sweep(wallet: MasterWallet): Promise<void> {
  const tried = new Set<string>()
  const nextSlice = () =>
    wallet
      .allAddresses()
      .filter((address) => !wallet.actAddrs.has(address) && !tried.has(address))
      .slice(0, SLICE)
  let isWhole = true
  for (let slice = nextSlice(); slice.length > 0; slice = nextSlice()) {
    wallet.actSweptAll = false
    for (const address of slice) tried.add(address)
    // If these addresses can't be read, go on with the others.
    await wallet.actReadLatest(slice, 'later').catch(() => {
      isWhole = false
    })
  }
  wallet.actSweptAll = isWhole
}
