import { prepareSeed } from '#chain/keys/bip39.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { breather } from '#common/clock.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { MasterWallet } from './master-wallet.ts'
import { restoreUnsure } from './payments/sending/journal.ts'
import { bookTaken } from './payments/sending/went-out.ts'
import { makeMaterial } from './sources/keys.ts'

/**
 * Opens a wallet file. Lets the page redraw in between, because a slow phone needs 40 ms to make the keys of each
 * phrase.
 */
export async function openWallet(contents: WalletContents): Promise<MasterWallet> {
  const material = new Map<string, KeyMaterial>()
  const breathe = breather()
  for (const source of contents.sources) {
    if (source.kind === 'mnemonic') await prepareSeed(source.secret, source.passphrase)
    const made = makeMaterial(source)
    if (made) material.set(source.id, made)
    await breathe()
  }
  const wallet = new MasterWallet(contents, 'main', material)
  // Look for payments that were cut short when the app ended. If the file has a saved chain state, `rehydrate` has
  // already done this.
  if (!contents.snapshot) restoreUnsure(wallet, [])
  bookTaken(wallet)
  return wallet
}
