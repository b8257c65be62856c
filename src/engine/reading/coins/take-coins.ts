// Puts the coins of a read into the wallet.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Replaces the wallet's coins at the addresses of a read. What a newer read brought stays, and so do the wallet's own fresh
 * change and the coins under watch that the lists lack. The first read of a pass also drops coins that belong to nobody.
 */
export function takeCoins(
  wallet: MasterWallet,
  coins: readonly Coin[],
  addresses: readonly string[],
  pass: ReadPass,
  first: boolean,
): void {
  const called = new Set(addresses)
  const numberOf = (address: string) => pass.readAt.get(address) ?? pass.readFrom
  const isNewer = (address: string) => (wallet.coinsReadAt.get(address) ?? 0) > numberOf(address)
  const isOurs = ({ address }: Coin) => wallet.lookupKey(address) !== undefined
  const stays = (coin: Coin) => {
    if (called.has(coin.address)) return isNewer(coin.address)
    if (!first) return true
    return pass.partial ? !pass.scopedIds.has(coin.sourceId) : isOurs(coin)
  }

  const held = wallet.utxos
  const read = coins.filter((coin) => isOurs(coin) && !isNewer(coin.address))
  const fresh = wallet.carryPendingChange(held, read, (coin) => !stays(coin) && isOurs(coin))
  wallet.utxos = sameWhereEqual(held, [...held.filter(stays), ...fresh])
  for (const address of called) if (!isNewer(address)) wallet.coinsReadAt.set(address, numberOf(address))
}

/** The new list with the records of the old one where nothing changed; the old list itself when that is everywhere. */
export function sameWhereEqual(before: Coin[], after: readonly Coin[]): Coin[] {
  const known = new Map(before.map((coin) => [outpointOf(coin), coin]))
  const list = after.map((coin) => {
    const twin = known.get(outpointOf(coin))
    return twin && sameFields(twin, coin) ? twin : coin
  })
  return list.length === before.length && list.every((coin, i) => coin === before[i]) ? before : list
}

function sameFields(a: Coin, b: Coin): boolean {
  if (a === b) return true
  const fields = Object.keys({ ...a, ...b }) as (keyof Coin)[]
  return fields.every((field) => a[field] === b[field])
}
