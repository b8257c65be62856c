// Puts the coins of a read into the wallet.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { showRead } from '../../holdings/learn.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { followAfterAll } from '../../payments/following/after-all.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Replaces the wallet's coins at the addresses that were read. Coins from a newer read stay. So do recent change and
 * unconfirmed coins that the lists leave out, unless they are in `gone`. If this is the first read of a pass, also
 * drops coins that belong to no wallet.
 */
export function takeCoins(
  wallet: MasterWallet,
  coins: readonly Coin[],
  addresses: readonly string[],
  pass: ReadPass,
  first: boolean,
  gone: ReadonlySet<string> = new Set(),
): void {
  const called = new Set(addresses)
  const numberOf = (address: string) => pass.readAt.get(address) ?? pass.readFrom
  const isNewer = (address: string) => (wallet.coinsReadAt.get(address) ?? 0) > numberOf(address)
  const isOurs = ({ address }: Coin) => wallet.lookupKey(address) !== undefined
  const stays = (coin: Coin) => {
    if (called.has(coin.address)) return isNewer(coin.address)
    // A payment may have come to a new key since the read began.
    return !first || isOurs(coin)
  }

  const read = coins.filter((coin) => isOurs(coin) && !isNewer(coin.address))
  followAfterAll(wallet, new Set(read.map(({ txid }) => txid)))
  const held = wallet.utxos
  const mayLack = (coin: Coin) => !stays(coin) && isOurs(coin) && !gone.has(outpointOf(coin))
  const fresh = wallet.carryPendingChange(held, read, mayLack)
  showRead(wallet, { utxos: [...held.filter(stays), ...fresh] })
  for (const address of called) if (!isNewer(address)) wallet.coinsReadAt.set(address, numberOf(address))
}
