// Outputs that carry more than money are never spent as money.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { markHolds } from '../reading/coin-holds.ts'
import { write } from './write.ts'

/** The set of protected outputs, in a form that can be changed. It is too long to be copied each time. */
const setOf = ({ protectedSet }: MasterWallet) => protectedSet as Set<string>

export function protect(wallet: MasterWallet, outpoints: Iterable<string>): void {
  for (const outpoint of outpoints) setOf(wallet).add(outpoint)
}

/** Call this once these outputs are gone. */
export function unprotect(wallet: MasterWallet, outpoints: Iterable<string>): void {
  for (const outpoint of outpoints) setOf(wallet).delete(outpoint)
}

/** Protects coins that turned out to be tokens just as they were about to pay. */
export function protectTokens(wallet: MasterWallet, outpoints: readonly string[]): void {
  const tokens = new Set(outpoints)
  write(wallet, {
    utxos: wallet.utxos.map((coin) => (tokens.has(outpointOf(coin)) ? markHolds(coin, 'token') : coin)),
  })
  protect(wallet, tokens)
}
