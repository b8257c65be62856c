// Tells Twetch the key of an account again, and where its collectibles are kept.
import { twetchConfirm } from '#chain/twetch/accounts.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { TwetchNotes } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { findSource } from '../sources/list.ts'

const NOTES_GOOD_FOR_MS = 60 * 60_000

/**
 * Confirms the account of a phrase with Twetch. Looks the account up first, unless that was done in the last hour and
 * gave everything needed.
 */
export async function confirmTwetchAccount(wallet: MasterWallet, sourceId: string): Promise<TwetchNotes> {
  const source = findSource(wallet, sourceId)
  wallet.notTheQuenrixWallet(source)
  const { twetch } = source
  const isFresh = twetch?.userId && twetch.nftAddress && now() - (twetch.checkedAt ?? 0) < NOTES_GOOD_FOR_MS
  const notes = isFresh ? twetch : await wallet.lookupTwetchAccount(sourceId)
  const { userId, nftAddress } = notes
  if (!userId)
    throw new Failure(
      'not-found',
      "Twetch knows no account for this wallet's Twetch key (m/0/0), so there is nothing to confirm.",
    )
  if (!nftAddress)
    throw new Failure(
      'busy',
      "Twetch did not say where it keeps this account's Zevizo, so nothing was sent: confirming names that address, and Quenrix names only the one Twetch gives. Try again in a moment.",
    )
  const root = wallet.material.get(sourceId)?.root
  if (!root) throw new Failure('invalid', 'That wallet has no recovery phrase.')

  const answer = await twetchConfirm(root.at(TWETCH_ACCOUNT_PATH).key, nftAddress, wallet.twetchFetch)
  if (answer.error) throw new Failure('refused', `Twetch did not confirm it: ${answer.error}.`)
  if (answer.userId && answer.userId !== userId)
    throw new Failure(
      'refused',
      `Twetch confirmed the key as user ${answer.userId}, not user ${userId}. Look the account up again.`,
    )
  source.twetch = { ...notes, confirmedAt: now(), confirmedUserId: answer.userId ?? userId }
  return source.twetch
}
