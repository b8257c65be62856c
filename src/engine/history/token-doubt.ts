import type { TokenMove } from '#chain/scripts/records/read.ts'
import { isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { tokenNameOf } from '../views/tokens-shown.ts'

/**
 * Returns a warning about tokens that came with the transaction `txid`, or null. Anybody can call their own token
 * "USDC", and can write any amount of any token into an output without having it. Only the wallet's count of its tokens
 * tells what is real.
 */
export function tokenDoubt(wallet: MasterWallet, txid: string, { id, tick }: TokenMove): string | null {
  const name = id ? tokenNameOf(wallet, id)?.sym : tick
  if (name && isBorrowedName(name)) return "somebody's own token, not the one you know"
  // Older tokens have a name in place of an id, and the indexer writes it in capitals. The output that makes a new token
  // names no id, either: the token gets that output's own.
  const isHeld = wallet
    .tokensShown()
    .some((held) => (id ? held.id === id : held.id === tick.toUpperCase() || held.id.startsWith(txid)))
  return isHeld ? null : 'not among your tokens now'
}
