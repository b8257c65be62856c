// Lists what comes into the wallet, without waiting for a read of the chain.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin, KeyEntry, SigilAsset } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { liesAt, type Place } from './lists.ts'
import { protect } from './protect.ts'
import { write } from './write.ts'

/** An unconfirmed coin at one of the wallet's keys. */
export const newCoin = (
  { address, path, sourceId, compressed }: KeyEntry,
  { txid, vout, satoshis }: Place & { satoshis: number },
): Coin => ({
  txid,
  vout,
  satoshis,
  address,
  path,
  sourceId,
  ...(compressed !== undefined && { compressed }),
  unconfirmed: true,
})

/** Lists coins, replacing what was known of them. */
export function takeIn(wallet: MasterWallet, coins: readonly Coin[]): void {
  if (coins.length === 0) return
  const isListed = liesAt(new Set(coins.map(outpointOf)))
  write(wallet, { utxos: [...wallet.utxos.filter((coin) => !isListed(coin)), ...coins] })
}

/** Lists a Sigil unless it is listed already, and keeps it from being spent as money. */
export function takeSigil(wallet: MasterWallet, sigil: SigilAsset): void {
  const outpoint = outpointOf(sigil)
  const isListed = wallet.sigils.some((one) => outpointOf(one) === outpoint)
  if (!isListed) write(wallet, { sigils: [...wallet.sigils, sigil] })
  protect(wallet, [outpoint])
}
