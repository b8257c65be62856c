// Pools, where a coin is swapped for BSV. Each export is a member of the wallet group.
import { poolFromLadderFor } from '#chain/pools/pool-from-ladder.ts'
import { addToPoolFor, openPoolFor, takeFromPoolFor } from '#chain/pools/share-in-pool.ts'
import { poolSwapFor } from '#chain/pools/swap.ts'
import { isTokenId } from '#chain/tokens/read-token.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import type { PoolSwap } from '#common/types/facade-assets.ts'
import { payingWith } from './paying-with.ts'

const INDEX_MS = 20_000

/** Checks that an order names its coin, and adds the address of the fallback reader, which knows the pools. */
function at<Order extends { token: string }>(order: Order, why = 'a pool names its coin'): Order & { reader: string } {
  if (!isTokenId(order?.token)) throw new Failure('invalid', why)
  return { ...order, reader: hosts.fallbackReader }
}

/** Shows the reader a pool's new transaction at once. The reader would find it by itself, but later. */
function tellReader({ txid, rawTx }: { txid: string; rawTx: string }): void {
  const body = JSON.stringify({ raw: rawTx })
  const headers = { 'Content-Type': 'application/json' }
  request(`${hosts.fallbackReader}/api/index/${txid}`, {
    method: 'POST',
    headers,
    body,
    signal: deadline(INDEX_MS),
  }).catch(() => {})
}

export const poolSwap = payingWith('pool swap', async (wallet, swap: PoolSwap) => {
  const why = 'a swap names its coin and buy or sell'
  if (swap?.side !== 'buy' && swap?.side !== 'sell') throw new Failure('invalid', why)
  return poolSwapFor(wallet, at(swap, why))
})

export const openPool = payingWith(
  'pool opened',
  async (wallet, order: { token: string; bsvSats: number; coins: string; lockShares?: boolean }) => {
    const sent = await openPoolFor(wallet, at(order))
    tellReader(sent)
    return { txid: sent.txid }
  },
)

export const addToPool = payingWith(
  'added to a pool',
  async (wallet, order: { token: string; bsvSats: number; maxCoins?: string }) => {
    const sent = await addToPoolFor(wallet, at(order))
    tellReader(sent)
    const { rawTx: _, ...added } = sent
    return added
  },
)

export const takeFromPool = payingWith(
  'took out of a pool',
  async (wallet, order: Parameters<WalletGroup['takeFromPool']>[0]) => {
    const sent = await takeFromPoolFor(wallet, at(order))
    tellReader(sent)
    const { rawTx: _, ...taken } = sent
    return taken
  },
)

export const poolFromLadder = payingWith('pool held back', async (wallet, { launch }: { launch: string }) => {
  if (!/^[0-9a-f]{64}$/.test(launch)) throw new Failure('invalid', 'a pool names its launch')
  const sent = await poolFromLadderFor(wallet, { reader: hosts.fallbackReader, launch })
  tellReader(sent)
  const { rawTx: _, ...held } = sent
  return held
})
