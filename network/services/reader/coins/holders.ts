// Who holds a coin, and how much of it.
import { ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { fromHex } from '#common/bytes.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output } from '../../../ledger/records.ts'
import { carried } from '../../ordinals/carried.ts'
import { deployOf, outputsOf, tokenHeldIn } from '../../ordinals/tokens.ts'

/** Whose tokens an output holds. Tokens for sale belong to the person whom the sale pays. */
export function holderOf(output: Output): string | null {
  const { owner, price } = carried(output)
  if (price === null) return owner
  const payout = decodeV2(output.script)?.payoutScript ?? ordLockPayout(output.script)?.lockingScript
  return payout ? addressOfP2pkh(fromHex(payout)) : null
}

/** Who holds how much of a coin, most first. */
export function holdersOf(ledger: Ledger, token: string) {
  const amounts = new Map<string, bigint>()
  for (const output of outputsOf(ledger, token)) {
    const addr = holderOf(output)
    const held = output.spentBy ? null : tokenHeldIn(output)
    if (addr && held) amounts.set(addr, (amounts.get(addr) ?? 0n) + held.amt)
  }
  const supply = supplyOf(ledger, token)
  return [...amounts]
    .sort(([, a], [, b]) => Number(b - a))
    .map(([addr, amount], at) => ({
      rank: at + 1,
      addr,
      amount: Number(amount),
      share: Number(amount) / Number(supply),
    }))
}

export function supplyOf(ledger: Ledger, token: string): bigint {
  const deploy = deployOf(ledger, token)
  return BigInt((deploy && carried(deploy).token?.amt) || 1)
}
