import type { TokenMove } from '#chain/scripts/records/read.ts'
import { isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { tokenNameOf } from '../views/tokens-shown.ts'

/**
 * Returns a warning about tokens that somebody sent, or null. Anybody can call their own token "USDC", and can write
 * any amount of any token into an output without having it. Only the wallet's count of its tokens tells what is real.
 */
export function tokenDoubt(wallet: MasterWallet, { op, id, tick }: TokenMove): string | null {
  const name = id ? tokenNameOf(wallet, id)?.sym : tick
  if (name && isBorrowedName(name)) return "somebody's own token, not the one you know"
  // A new token is counted by the output that made it, which is not known here.
  const isCounted = /deploy/.test(op) || wallet.tokens.some((held) => held.id === (id || tick))
  return isCounted ? null : 'not among your tokens now'
}
