// Moves pieces within the wallet's lists as soon as they are sent, before the chain is read again.
import { addressOfHash } from '#chain/keys/address.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import type { Coin, KeyEntry } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { markHolds } from '../reading/coin-holds.ts'
import { learn } from './learn.ts'
import { newCoin, takeIn } from './take-in.ts'

interface Landing {
  outpoint: string
  satoshis: number
  /** Hex of the new lock. */
  lockingScript: string
}

/**
 * Updates the lists after a transaction has moved pieces: the first piece is now in output 0, the next in output 1, and
 * so on. Only changes pieces that stay in the wallet; `spend` removes the others.
 */
export function landed(wallet: MasterWallet, txid: string, pieces: readonly Landing[]): void {
  const ours = new Map<string, { vout: number; key: KeyEntry }>()
  const coins: Coin[] = []
  const ordinals = new Set(wallet.ordinals.map(({ outpoint }) => outpoint))
  for (const [vout, { outpoint, satoshis, lockingScript }] of pieces.entries()) {
    const owner = plainKeyOwnerOf(lockingScript)
    const key = owner === null ? undefined : wallet.lookupKey(addressOfHash(fromHex(owner)))
    if (!key) continue
    ours.set(outpoint, { vout, key })
    // Mark the coin as a piece right away. Otherwise, a piece with more than a few satoshis would be taken for money.
    if (addressOfP2pkh(fromHex(lockingScript)))
      coins.push(markHolds(coinAt(key, txid, vout, satoshis), ordinals.has(outpoint) ? 'ordinal' : 'unidentified'))
  }
  if (ours.size === 0) return
  takeIn(wallet, coins)
  learn(wallet, 'ordinals', (piece) => {
    const to = ours.get(piece.outpoint)
    if (!to) return piece
    const { address, sourceId } = to.key
    return { ...piece, outpoint: `${txid}_${to.vout}`, txid, vout: to.vout, address, sourceId }
  })
}

const coinAt = (key: KeyEntry, txid: string, vout: number, satoshis: number): Coin => ({
  ...newCoin(key, { txid, vout, satoshis }),
  standard: true,
  pendingChange: true,
  createdAt: now(),
})
