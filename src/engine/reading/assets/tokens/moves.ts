// Finds out which of the wallet's own token payments the indexer has counted. Until it has, `views/tokens-shown.ts`
// applies them to the balances on the screen.
import { bsv21OutpointStatus } from '#chain/indexer/tokens.ts'
import { now } from '#common/clock.ts'
import type { MasterWallet } from '../../../master-wallet.ts'
import type { TokenMove } from '../../../records.ts'

const REFUSED = -1

/** Returns the noted token payments from and to an address, with their keys. */
export const movesOf = ({ tokenMoves }: MasterWallet, owner: string): [key: string, move: TokenMove][] =>
  [...tokenMoves].filter(([, move]) => move.owner === owner)

/**
 * Asks the indexer which token payments from and to an address it knows by now, and notes the time `at` for those.
 * Marks payments that the indexer calls invalid.
 */
export async function checkMoves(wallet: MasterWallet, owner: string, at: number): Promise<void> {
  const open = movesOf(wallet, owner).filter(([, { seen, invalid }]) => !seen && !invalid)
  await Promise.all(
    open.map(async ([key, move]) => {
      const found = await bsv21OutpointStatus(key.slice(key.indexOf(':') + 1))
      // If the payment was forgotten in the meantime, its moves are gone too.
      if (!found || wallet.tokenMoves.get(key) !== move) return
      const isRefused = move.dir === 'in' && found.status === REFUSED
      if (isRefused) wallet.tokenMoves.set(key, { ...move, invalid: true })
      else if (move.dir === 'in' || found.spent) wallet.tokenMoves.set(key, { ...move, seen: at })
    }),
  )
}

/**
 * Call this when a token count is shown. `askedAt` is when the indexer was asked for it. Forgets the noted payments
 * that the count already includes, and those that the indexer calls invalid.
 */
export async function countIn(wallet: MasterWallet, owner: string, askedAt: number): Promise<void> {
  wallet.countAskedAt.set(owner, askedAt)
  const moves = movesOf(wallet, owner)
  if (moves.length === 0) return
  await checkMoves(wallet, owner, Math.max(now(), askedAt + 1))
  const counted = movesOf(wallet, owner).filter(([, { seen, invalid }]) => invalid || (seen ?? askedAt) < askedAt)
  for (const [key] of counted) wallet.tokenMoves.delete(key)
  if (counted.length > 0) wallet.snapshot()
  wallet.changed()
}
