// Remembers purchases by card on this device, so that they can be followed until the coins arrive.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { BuyableChain } from './buyable.ts'

const KEY = 'quenrix.buys.v1'
const MOST = 20
const FOLLOWED_MS = 24 * 3_600_000

export interface KeptBuy {
  /** The id of the session in which the user pays. */
  id: string
  coin: BuyableChain
  /** Whether the coin was bought to be swapped to BSV. */
  forBsv: boolean
  address: string
  /** Milliseconds. */
  at: number
}

function keptBuys(): KeptBuy[] {
  const stored = readStoredJson(KEY)
  return (Array.isArray(stored) ? stored : []).filter((buy): buy is KeptBuy => typeof pick(buy, 'id') === 'string')
}

const without = (id: string): KeptBuy[] => keptBuys().filter((buy) => buy.id !== id)

export const keepBuy = (buy: KeptBuy): boolean => writeStoredJson(KEY, [...without(buy.id), buy].slice(-MOST))

export const forgetBuy = (id: string): boolean => writeStoredJson(KEY, without(id))

/**
 * Returns the newest purchase with this address, coin and `forBsv` that is still being followed; null if there is none,
 * or if it began more than a day ago.
 */
export function openBuyFor(address: string, coin: BuyableChain, forBsv: boolean): KeptBuy | null {
  const isWanted = (buy: KeptBuy) =>
    buy.address === address && buy.coin === coin && buy.forBsv === forBsv && now() - buy.at < FOLLOWED_MS
  return keptBuys().findLast(isWanted) ?? null
}
