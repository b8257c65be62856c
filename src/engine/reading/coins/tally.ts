// The coins found at one address so far, whichever lists they came from.
import type { UnspentRow } from '#chain/explorer/rows.ts'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import type { Coin, HeldLock, KeyEntry } from '#common/types/wallet.ts'
import { BALANCE_SLACK_SATS } from '../../limits.ts'
import type { Balance } from '../../records.ts'

export interface Tally {
  key: KeyEntry
  coins: Coin[]
  /** Every outpoint that a list named, and the outpoints of coins that stay although no list named them. */
  seen: Set<string>
  /** Outpoints in `seen` that an unconfirmed transaction spends: these are no longer coins. */
  spent: Set<string>
  spentSats: number
  /** What the coins add up to. */
  found: number
  /** What all unconfirmed rows add up to. */
  unconfirmed: number
  /** Coins under a lock shared with others. */
  held: HeldLock[]
}

export const newTally = (key: KeyEntry): Tally => ({
  key,
  coins: [],
  seen: new Set(),
  spent: new Set(),
  spentSats: 0,
  found: 0,
  unconfirmed: 0,
  held: [],
})

/** Adds the rows that no list had named before; returns how many satoshis the coins among them hold. */
export function takeRows(tally: Tally, rows: readonly UnspentRow[], form?: Coin['form']): number {
  const before = tally.found
  const { address, path, sourceId, compressed } = tally.key
  for (const row of rows) {
    const { tx_hash: txid, tx_pos: vout, value: satoshis } = row
    const outpoint = `${txid}_${vout}`
    if (tally.seen.has(outpoint)) continue
    tally.seen.add(outpoint)
    const unconfirmed = isUnconfirmed(row)
    if (unconfirmed) tally.unconfirmed += satoshis
    if (row.isSpentInMempoolTx) {
      tally.spent.add(outpoint)
      tally.spentSats += satoshis
      continue
    }
    tally.found += satoshis
    tally.coins.push({
      txid,
      vout,
      satoshis,
      address,
      path,
      sourceId,
      ...(compressed !== undefined && { compressed }),
      ...(unconfirmed && { unconfirmed }),
      standard: true,
      ...(form && { form }),
    })
  }
  return tally.found - before
}

/** Counts coins that stay although no list named them, and returns them. */
export function countKept(tally: Tally, coins: readonly Coin[]): readonly Coin[] {
  for (const coin of coins) tally.seen.add(outpointOf(coin))
  tally.found += satoshisIn(coins)
  return coins
}

const isUnconfirmed = ({ status, height = status === 'confirmed' ? 1 : 0 }: UnspentRow): boolean =>
  status === 'unconfirmed' || height <= 0

export const heldSats = ({ held }: Tally): number => held.reduce((sum, { sats }) => sum + sats, 0)

/** What the coins should add up to. Some explorers leave everything unconfirmed out of the balance. */
export function expectedOf({ unconfirmed, spentSats }: Tally, balance: Balance | undefined): number | null {
  if (!balance) return null
  const total = balance.confirmed + balance.unconfirmed
  return balance.unconfirmed === 0 ? total + unconfirmed - spentSats : total
}

/** Whether enough is missing to make another list worth asking for. */
export const isShort = (tally: Tally, expected: number | null): boolean =>
  expected !== null && expected - tally.found - heldSats(tally) > BALANCE_SLACK_SATS
